// A player on the map, for the screens that give something.
// PICTURES=/tmp/goods LANGUAGE_SHOWN=DE ./build/test/plok_tests --gtest_filter='Daily*' saves what they look
// like.
#pragma once

#include <gtest/gtest.h>

#include <filesystem>

#include "data/PlayerPrefsManager.h"
#include "data/PlokConfigurations.h"
#include "data/Wallet.h"
#include "economy/CardItem.h"
#include "engine/Files.h"
#include "game/Launch.h"
#include "play/OnlineGame.h"
#include "shell/MainManager.h"

inline void PrintTo(const RewardCard& card, std::ostream* out) {
  *out << EnumName(card.item) << " " << card.amount;
}

struct GoodsGame : OnlineGame {
  using Cards = std::vector<RewardCard>;
  using FileTexts = std::map<std::string, std::string>;

  explicit GoodsGame(Setup setup) : OnlineGame(Completed(std::move(setup))) {}

  // Waits until a finger would reach it.
  void Tap(std::string_view button) {
    if (!play.Until([&] { return player.Sees(button); }))
      throw std::runtime_error(fmt::format("no {} to tap; there are:\n{}", button, play.Tree()));
    play.Play(0.3);
    play.Tap(button);
  }
  // Of the reward popup's page.
  Cards CardsShown() {
    Cards cards;
    if (auto popup = play.Find("UIRewardPopUp/Feast"))
      for (auto& card : popup->GetAllInChildren<CardItem>())
        cards.push_back({card->GetItem(), card->GetAmount()});
    return cards;
  }
  // What is saved at this very moment.
  static FileTexts Saves() {
    const std::string folder = Files::DataFolder();
    FileTexts texts;
    for (auto name : {"/settings", "/Rewards2Current.json", "/Payments.json"}) Collect(folder + name, texts);
    Collect(folder + "/UserProgress", texts);
    return texts;
  }
  void StartFrom(FileTexts earlier) {
    saves = std::move(earlier);
    Restart();
  }
  // Unlike a restart, saves nothing on the way out.
  void Kill() { StartFrom(Saves()); }
  void Look(const std::string& name, double after = 0) {
    play.Play(after);
    if (const char* folder = std::getenv("PICTURES"))
      play.SavePicture(fmt::format("{}/{}.png", folder, name));
  }

 private:
  static void Collect(const std::string& path, FileTexts& texts) {
    std::error_code gone;
    if (std::filesystem::is_directory(path, gone)) {
      for (auto& name : Files::List(path))
        if (!Files::IsUnfinished(name)) Collect(path + "/" + name, texts);
    } else if (auto text = Files::Read(path)) {
      texts[path] = *text;
    }
  }
  static void PutBack(const FileTexts& texts) {
    for (auto& [file, text] : Saves()) Files::Remove(file);
    for (auto& [file, text] : texts) Files::Write(file, text);
  }
  static inline std::optional<FileTexts> saves;  // of a kill, to be put back before the next start

  static Setup Completed(Setup setup) {
    setup.engine.drawing = std::getenv("PICTURES");
    if (const char* width = std::getenv("WIDTH_SHOWN")) setup.engine.width = std::atoi(width);
    setup.atEachStart = [also = setup.atEachStart](Engine& engine) {
      if (auto killed = std::exchange(saves, {})) PutBack(*killed);
      if (const char* language = std::getenv("LANGUAGE_SHOWN")) Launch::wantedLanguage = language;
      if (also) also(engine);
    };
    return setup;
  }
};
