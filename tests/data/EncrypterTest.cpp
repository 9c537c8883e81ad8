#include "data/Encrypter.h"

#include <gtest/gtest.h>
#include <mcrypt.h>

#include "data/disk/Rijndael.h"
#include "engine/Random.h"

static const std::string phrase = "Tq7WmZcH4sVd1NbFxK9rGyJ2LpAe6UoS";

// Made with two other programs.
TEST(Encrypter, ReadsFilesOfOtherPrograms) {
  EXPECT_EQ(Encrypter::DecryptRijndael("AAECAwQFBgcICQoLDA0ODxAREhMUFRYXGBkaGxwdHh8gISIjJCUmJygpKissLS4vMDEyM"
                                       "zQ1Njc4OTo7PD0+P0aVEaZJpyVmxwrNc"
                                       "6p4YBxyEgCwx3w+LiYqNgZT+tbY\r\n",
                                       phrase),
            "{\"a\":1}");
  EXPECT_EQ(Encrypter::DecryptRijndael("AAECAwQFBgcICQoLDA0ODxAREhMUFRYXGBkaGxwdHh8gISIjJCUmJygpKissLS4vMDEyM"
                                       "zQ1Njc4OTo7PD0+P9oQ2Pj41mMyugG67"
                                       "uD37quIRKvVQfEwPcu6f+98GzQU",
                                       phrase),
            "");
}

TEST(Encrypter, CipherIsTheOneOfTheLibrary) {
  Random chance(3);
  auto draw = [&] {
    std::string bytes(32, '\0');
    for (char& c : bytes) c = char(chance.Next());
    return bytes;
  };
  for (int i = 0; i < 200; i++) {
    std::string key = draw(), plain = draw(), ours = plain, theirs = plain;
    MCRYPT library =
        mcrypt_module_open(const_cast<char*>("rijndael-256"), nullptr, const_cast<char*>("ecb"), nullptr);
    ASSERT_TRUE(library != MCRYPT_FAILED);
    ASSERT_EQ(mcrypt_generic_init(library, key.data(), 32, nullptr), 0);
    mcrypt_generic(library, theirs.data(), 32);
    mcrypt_generic_end(library);
    Rijndael cipher(key);
    cipher.Encrypt(reinterpret_cast<std::uint8_t*>(ours.data()));
    ASSERT_EQ(ours, theirs);
    cipher.Decrypt(reinterpret_cast<std::uint8_t*>(ours.data()));
    ASSERT_EQ(ours, plain);
  }
}

TEST(Encrypter, EveryLengthComesBackAndNoTwoTextsLookAlike) {
  for (std::size_t length : {0, 1, 31, 32, 33, 64, 100000}) {
    std::string text(length, ' ');  // no padding of 32 spaces may vanish
    std::string a = Encrypter::EncryptRijndael(text, phrase), b = Encrypter::EncryptRijndael(text, phrase);
    EXPECT_NE(a, b);
    EXPECT_EQ(a.size(), (64 + length / 32 * 32 + 32 + 2) / 3 * 4);
    EXPECT_EQ(Encrypter::DecryptRijndael(a, phrase), text);
    EXPECT_EQ(Encrypter::IsEncryptedFileContent(b, phrase), length > 0);
  }
}

TEST(Encrypter, RefusesWhatItDidNotMake) {
  std::string good = Encrypter::EncryptRijndael("{\"a\":1}", phrase);
  EXPECT_FALSE(Encrypter::DecryptRijndael("AAAA", phrase));
  for (const std::string& text :
       {std::string("{\"a\":1}"), good.substr(4), good.substr(0, 100), good + "AAAA",
        std::string("AAECAwQFBgcI"), good.substr(0, good.size() - 2) + "=A"})
    EXPECT_THROW((void)Encrypter::DecryptRijndael(text, phrase), std::exception) << text;
  EXPECT_THROW((void)Encrypter::EncryptRijndael("text", ""), std::exception);
  int accepted = 0;  // padding alone can't tell a wrong phrase every time
  for (int i = 0; i < 100; i++)
    accepted += Encrypter::IsEncryptedFileContent(good, phrase + std::to_string(i));
  EXPECT_LT(accepted, 5);
}
