/*
 * Checks how groups of promises settle, one kind running its members side by side and the other
 * one after another. Members go in as promises or as callables that make them, then Start is
 * called, and the tests settle the members by hand and read the group's result.
 */
#include "framework/spare/PromiseGroup.h"

namespace {

struct Sources {
  std::vector<IPromise<int>> made;
  // The callable makes a pending promise at each run and keeps it in made, so the size of made
  // tells how many members a group has started. It points to this object, which must outlive those
  // runs.
  auto Next() {
    return [this] {
      made.push_back(NewPromise<int>());
      return made.back();
    };
  }
};

TEST(ParallelPromise, ResolvesOnceWithAllInTheOrderTheyEnded) {
  std::vector<IPromise<int>> p{NewPromise<int>(), NewPromise<int>(), NewPromise<int>()};
  auto group = std::make_shared<ParallelPromise>();
  for (auto& promise : p) group->AddPromise(promise);
  p[1]->Then(Always, [&] { p[0]->Resolve(0); });  // one ends inside the other
  p[2]->Resolve(2);
  EXPECT_EQ(group->Result()->State(), PromiseState::Pending);
  group->Start();
  auto result = group->Result();
  // The test gives up its own reference, yet the result must still arrive when the last members
  // settle.
  group.reset();
  p[1]->Resolve(1);
  ASSERT_EQ(result->State(), PromiseState::Resolved);
  EXPECT_EQ(result->Value().size(), 3u);
  EXPECT_EQ(result->Value().front(), p[2]);

  auto empty = std::make_shared<ParallelPromise>();
  empty->AddPromise(Promise<int>::Resolved(1));
  empty->Start();
  EXPECT_EQ(empty->Result()->Value().size(), 1u) << "settled before the start";
}

TEST(ParallelPromise, AFailureWaitsForTheOthers) {
  auto bad = NewPromise<>(), good = NewPromise<>();
  auto group = std::make_shared<ParallelPromise>();
  group->AddPromise(bad);
  group->AddPromise(good);
  group->Start();
  bad->Fail(TimeoutException("late"));
  EXPECT_EQ(group->Result()->State(), PromiseState::Pending);
  good->Resolve();
  EXPECT_EQ(group->Result()->Error()->Message(), "Promise Bundle failed");
  ASSERT_EQ(group->FailedPromises().size(), 1u);
  EXPECT_EQ(group->FailedPromises()[0]._promise, bad);
  EXPECT_TRUE(group->FailedPromises()[0]._exception.As<TimeoutException>());
}

TEST(ParallelPromise, AtMostSoManyAtATime) {
  Sources s;
  auto group = std::make_shared<ParallelPromise>(2);
  for (int i = 0; i < 4; i++) group->AddPromise(s.Next());
  group->AddPromise([] { return Promise<>::Resolved(); });
  group->Start();
  EXPECT_EQ(s.made.size(), 2u);
  s.made[1]->Resolve(1);
  EXPECT_EQ(s.made.size(), 3u);
  // Indices are used because a Resolve can start another member and grow made, which would break
  // iterators. Resolving made[0] brings the fourth source, and made[2] makes room for the member
  // that is settled from birth.
  while (group->Result()->State() == PromiseState::Pending)
    for (std::size_t i = 0; i < s.made.size(); i++)
      if (s.made[i]->State() == PromiseState::Pending) s.made[i]->Resolve(int(i));
  EXPECT_EQ(group->Result()->Value().size(), 5u);
}

TEST(PromisesChain, OneAfterTheOtherUntilTheFirstFailure) {
  Sources s;
  auto chain = std::make_shared<PromisesChain>();
  chain->AddPromise(Promise<>::Resolved());
  for (int i = 0; i < 3; i++) chain->AddPromise(s.Next());
  EXPECT_EQ(chain->Result()->State(), PromiseState::Pending) << "a settled member does not start it";
  chain->Start();
  EXPECT_EQ(s.made.size(), 1u);
  s.made[0]->Resolve(1);
  EXPECT_EQ(s.made.size(), 2u);
  s.made[1]->Fail(TimeoutException("late"));
  EXPECT_EQ(s.made.size(), 2u) << "the third is never made";
  // The chain passes on the member's own error, where a parallel group fails with one of its own.
  EXPECT_EQ(chain->Result()->Error(), s.made[1]->Error());
}

TEST(PromiseGroup, ProgressCountsByWeight) {
  auto a = NewPromise<>(), b = NewPromise<>();
  auto group = std::make_shared<ParallelPromise>();
  group->AddPromise(a, 3);
  group->AddPromise(b, 1);
  group->Start();
  a->SetProgress(0.5f);
  // The weights give (3 * 0.5 + 1 * 0) / 4 = 0.375.
  EXPECT_FLOAT_EQ(group->Progress(), 0.375f);
  a->Resolve();
  b->SetProgress(0.4f);
  // A resolved member counts in full, whatever it last reported: (3 * 1 + 1 * 0.4) / 4 = 0.85.
  EXPECT_FLOAT_EQ(group->Progress(), 0.85f);
  b->Resolve();
}

}  // namespace
