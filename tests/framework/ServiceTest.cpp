// The container, the locator and lazy service fields.
#include <thread>

#include "framework/CommandQueue.h"
#include "framework/MessageHub.h"
#include "framework/ServiceLocator.h"
#include "framework/Singleton.h"
#include "framework/TaskPool.h"
#include "framework/ThreadSynchronizer.h"
#include "framework/spare/SingletonBehaviour.h"

namespace {

struct ISound {
  virtual ~ISound() = default;
  virtual std::string Name() = 0;
};
struct IMusic {
  virtual ~IMusic() = default;
};
struct Speaker final : ISound, IMusic {
  std::string Name() override { return "speaker"; }
  int activated = 0;
};
struct Player {
  // One parameter is taken by value and the other by const reference, so the container has to
  // supply both forms.
  explicit Player(std::shared_ptr<ISound> sound, const std::shared_ptr<IMusic>& music)
      : sound(sound), music(music) {}
  std::shared_ptr<ISound> sound;
  std::shared_ptr<IMusic> music;
};

TEST(Container, OneObjectBehindSeveralInterfaces) {
  ContainerBuilder builder;
  // A single registration answers for both interfaces, and its one instance is shared between
  // them. Two players with two fields each receive the same Speaker, which is therefore activated
  // once and not four times.
  builder.Register<Speaker>().As<ISound>().As<IMusic>().SingleInstance().OnActivated(
      [](Speaker& s) { s.activated++; });
  builder.Register<Player>();
  auto container = builder.Build();
  auto a = container->Resolve<Player>(), b = container->Resolve<Player>();
  EXPECT_NE(a, b) << "one per use";
  EXPECT_EQ(a->sound, b->sound);
  // Casting both fields back to Speaker allows the comparison, as pointers to unrelated interfaces
  // can't be compared directly.
  auto speaker = std::dynamic_pointer_cast<Speaker>(a->sound);
  EXPECT_EQ(speaker, std::dynamic_pointer_cast<Speaker>(a->music));
  EXPECT_EQ(speaker->activated, 1);
  EXPECT_THROW(container->Resolve<Speaker>(), ResolutionException) << "it answers for its interfaces only";
}

TEST(Container, TheLastRegistrationWinsAndDecoratorsWrapInOrder) {
  struct Louder : ISound {
    explicit Louder(std::shared_ptr<ISound> inner, std::string how) : inner(inner), how(how) {}
    std::string Name() override { return how + " " + inner->Name(); }
    std::shared_ptr<ISound> inner;
    std::string how;
  };
  struct Silence : ISound {
    std::string Name() override { return "silence"; }
  };
  ContainerBuilder builder;
  builder.Register<Silence>().As<ISound>();
  // The decorators are registered before the Speaker factory that replaces Silence, and they still
  // apply to it. The first wraps the speaker and the second wraps that result, giving "second
  // first speaker".
  for (std::string how : {"first", "second"})
    builder.RegisterDecorator<ISound>(
        [how](Container&, std::shared_ptr<ISound> inner) { return std::make_shared<Louder>(inner, how); });
  builder.RegisterFactory([](Container&) { return std::make_shared<Speaker>(); })
      .As<ISound>()
      .SingleInstance();
  auto container = builder.Build();
  EXPECT_EQ(container->Resolve<ISound>()->Name(), "second first speaker");
  // For a single instance the wrapped object is what is kept, so a second Resolve does not wrap it
  // again.
  EXPECT_EQ(container->Resolve<ISound>(), container->Resolve<ISound>()) << "decorated once";
}

TEST(Container, ActivatesAtTheEndOfTheBuildInOrder) {
  std::vector<int> order;
  ContainerBuilder builder;
  // Builds a factory that notes its number when it is run, which shows whether an object was made
  // at all.
  auto number = [&](int n) {
    return [&order, n](Container&) { return order.push_back(n), std::make_shared<int>(n); };
  };
  builder.RegisterFactory(number(1)).SingleInstance();
  struct Late {
    explicit Late(std::shared_ptr<Speaker>) {}
  };
  // Late is made during Build because of AutoActivate. Its constructor needs a Speaker, so that
  // one is made and activated first, which gives 3 before 2. The number 1 is missing because a
  // single instance without AutoActivate waits until it is asked for.
  builder.Register<Late>().AutoActivate().SingleInstance().OnActivated([&](Late&) { order.push_back(2); });
  builder.Register<Speaker>().OnActivated(
      [&](Speaker&) { order.push_back(3); });  // registered later, needed earlier
  auto container = builder.Build();
  EXPECT_EQ(order, (std::vector{3, 2}));
}

TEST(Container, NamesWhatIsMissingAndWhatGoesInCircles) {
  // Declared ahead because the two constructors refer to each other. A shared_ptr parameter is
  // content with an incomplete type.
  struct Other;
  struct One {
    explicit One(std::shared_ptr<Other>) {}
  };
  struct Other {
    explicit Other(std::shared_ptr<One>) {}
  };
  ContainerBuilder builder;
  builder.Register<One>();
  builder.Register<Other>();
  builder.Register<Player>();
  auto container = builder.Build();
  try {
    container->Resolve<Player>();
    FAIL();
  } catch (const ResolutionException& e) {
    EXPECT_NE(e.Message().find("ISound"), std::string::npos) << e.Message();
  }
  // One needs Other, which needs One again. This has to end in an exception rather than endless
  // recursion, and the failed attempt must not change the outcome of the next.
  EXPECT_THROW(container->Resolve<One>(), ResolutionException);
  EXPECT_THROW(container->Resolve<One>(), ResolutionException) << "again the same";
}

TEST(Container, ScopesKeepTheirOwn) {
  ContainerBuilder builder;
  builder.Register<Speaker>().As<ISound>().InstancePerScope("Level");
  auto container = builder.Build();
  // The root lies in no scope named "Level", so there is nowhere to keep the instance and
  // resolving fails.
  EXPECT_THROW(container->Resolve<ISound>(), ResolutionException);
  auto level = container->BeginScope("Level"), other = container->BeginScope("Level");
  auto part = level->BeginScope("part");
  // The inner scope has another name, so it uses the instance of the "Level" scope around it. Two
  // separate "Level" scopes each have their own.
  EXPECT_EQ(level->Resolve<ISound>(), part->Resolve<ISound>());
  EXPECT_NE(level->Resolve<ISound>(), other->Resolve<ISound>());
  // Only a weak pointer is kept, so the scope is the last owner and the sound must end with it.
  std::weak_ptr<ISound> gone = other->Resolve<ISound>();
  other.reset();
  EXPECT_TRUE(gone.expired());
}

struct Root final : ServiceLocatorProviderProvider {
  int configured = 0;
  bool hubInPostBuild = false;
  void Configure() override {
    configured++;
    _builder.Register<MessageHub>().As<IMessageHub>().InstancePerScope("Game").SingleInstance();
  }
  // Runs when the services can already be resolved through the locator, and the flag lets the test
  // check that.
  void PostBuildProcess() override { hubInPostBuild = ServiceLocator::Resolve<IMessageHub>() != nullptr; }
  using ServiceLocatorProviderProvider::Builder;
};

TEST(ServiceLocator, LazyFieldsFindTheirServiceOnce) {
  // The locator's state is shared by the whole program, so it is cleared first. Otherwise a
  // container set earlier could answer the lookups that are meant to find nothing.
  ServiceLocator::state = {};
  LazySLV<IMessageHub> early{"Game"}, other{"Game"}, plain;
  // Without a container, Value gives null while the arrow throws. The miss is not remembered: the
  // same field finds the hub once a provider is set.
  EXPECT_EQ(early.Value(), nullptr);
  EXPECT_THROW(early->UnsubscribeAll(Always), EmptyRef);

  Root root;
  // Builder is called by hand before the provider is set, and Configure must still run only once.
  root.Builder();
  ServiceLocator::SetServiceLocatorProvider(root);
  EXPECT_EQ(root.configured, 1);
  EXPECT_TRUE(root.hubInPostBuild);
  IMessageHub* hub = early.Value();
  ASSERT_NE(hub, nullptr);
  EXPECT_EQ(other.Value(), hub);
  EXPECT_EQ(plain.Value(), hub);

  Root second;
  ServiceLocator::SetServiceLocatorProvider(second);
  EXPECT_EQ(early.Value(), hub) << "kept";
  // Until now the field held on to the hub it found first, even with a new provider set. Reset
  // makes it look again, and it finds the second provider's hub.
  early.Reset();
  EXPECT_NE(early.Value(), nullptr);
  EXPECT_NE(early.Value(), hub);
  ServiceLocator::state = {};
}

TEST(ServiceLocator, ServicesEndWithTheEngine) {
  // Weak pointers, so that the test itself does not keep the services alive beyond the engine.
  std::weak_ptr<IThreadSynchronizer> synchronizer;
  std::weak_ptr<IAsyncCommandsQueue> queue;
  // Written by a pool thread and read here, hence atomic. They stand outside the block so that
  // they outlive the task.
  std::atomic<bool> working{false}, ended{false};
  {
    Engine engine{{.drawing = false}};
    struct Framework final : ServiceLocatorProviderProvider {
      void Configure() override {
        auto object = NewObject("CoroutineExecutor");
        KeepAcrossScenes(object);
        auto& executor = *object->Add<CoroutineExecutor>();
        _builder.RegisterInstance(executor).As<ICoroutineExecutor>();
        // AutoActivate creates the queue during the build, and OnActivated starts it, so nobody
        // has to resolve it first.
        _builder.Register<AsyncCommandsQueue>()
            .As<IAsyncCommandsQueue>()
            .SingleInstance()
            .AutoActivate()
            .OnActivated([](auto& queue) { queue.Start(); });
        auto threads = std::make_shared<EngineThreadSynchronizer>(executor, EngineWaitingFunction::Yield);
        threads->Start();
        _builder.RegisterInstance(threads).As<IThreadSynchronizer>();
      }
      void PostBuildProcess() override {}
    } root;
    ServiceLocator::SetServiceLocatorProvider(root);
    synchronizer = ServiceLocator::Resolve<IThreadSynchronizer>();
    queue = ServiceLocator::Resolve<IAsyncCommandsQueue>();
    engine.Frame(0.02);
    // The loop below makes sure the task has begun before the engine ends. The task then still
    // sleeps for 50 ms, so ended can be true after the block only if the engine's end waits for
    // it.
    TaskPool::Post([&] {
      working = true;
      std::this_thread::sleep_for(std::chrono::milliseconds(50));
      ended = true;
    });
    while (!working) std::this_thread::yield();
  }
  EXPECT_TRUE(ended);
  EXPECT_TRUE(queue.expired());
  EXPECT_FALSE(ServiceLocator::state.container);
}

struct IKeeper {
  virtual ~IKeeper() = default;
};
struct Keeper final : Singleton<IKeeper, Keeper> {};
struct Lamp final : SingletonBehaviour<Lamp> {};

TEST(Singleton, FoundOrMadeOnceAndNoneAfterItsEnd) {
  {
    Engine engine{{.drawing = false}};
    // A component already in the scene is taken as the instance, so no object named "Keeper" is
    // created.
    auto placed = NewObject("placed")->Add<Keeper>();
    EXPECT_EQ(Keeper::Instance(), placed.As<IKeeper>());
    EXPECT_FALSE(FindObject("Keeper"));
  }
  // The new engine has no placed Keeper, so the first call to Instance makes an object named after
  // the class.
  Engine engine{{.drawing = false}};
  auto made = Keeper::Instance();
  EXPECT_EQ(Keeper::Instance(), made);
  ASSERT_TRUE(FindObject("Keeper"));
  Destroy(FindObject("Keeper"));
  // Once destroyed, this kind stays empty for the rest of the engine's life, while the Lamp below
  // is created again on the next call.
  EXPECT_FALSE(Keeper::Instance());

  auto lamp = Lamp::Instance();
  EXPECT_EQ(Lamp::Instance(), lamp);
  Destroy(FindObject("(singleton) Lamp"));
  EXPECT_TRUE(Lamp::Instance()) << "made anew";
}

}  // namespace
