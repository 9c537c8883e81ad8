#include "game/OtherSide.h"

#include "backend/connection/ZkvEnvironment.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/Web.h"
#include "framework/network/InternetConnectivity.h"
#include "game/Game.h"
#include "platform/HostedKit.h"
#include "server/Server.h"
#include "shell/Addresses.h"

using namespace std::chrono;

namespace {

// A server on this machine needs no probe: the game is online unless a tool or a test takes the network away.
class LocalConnectivity final : public IInternetConnectivity, public Tracked {
 public:
  bool IsOnline() const override { return online; }
  void Init() override {
    Engine::Get().On(Engine::Phase::INPUT, "connectivity", [self = Ref<LocalConnectivity>(*this)] {
      if (self) self->Look();
    });
    Look();
  }

 private:
  void Look() {
    const bool now = Device::Network() != Reachability::NONE;
    if (online.exchange(now) != now) OnConnectivityChange(now);
  }
  std::atomic<bool> online = false;
};

}  // namespace

OtherSide& OtherSide::Get() { return Engine::Get().Part<OtherSide>(); }
OtherSide::OtherSide() = default;
OtherSide::~OtherSide() = default;

void OtherSide::Choose(const GameOptions& options) {
  if (options.serverInProcess) return MeetInProcess(*options.serverInProcess);
  if (!options.server.empty()) return Meet(options.server);
  if (!options.online) return;
  if (ZkvEnvironmentPersistence::Load() == ZkvEnvironmentType::LOCAL) return Embed(options.developers);
  environment = std::make_shared<ZkvEnvironment>(ZkvEnvironmentConfiguration::Load());
}

void OtherSide::Embed(bool developers) try {
  server::Server::Options options{
      .file = Files::DataFolder() + "/server.db", .developers = developers, .embedded = true};
  if (Engine::Get().Options().utcMilliseconds) options.clock = Calendar::UtcMilliseconds;  // one machine
  embedded = std::make_unique<server::Server>(std::move(options));
  GameSparksSettings::Get().previewBuild = developers;  // nobody else plays there
} catch (const std::exception& e) {
  LogWarning("the game's server can't start, so this run is offline: {}", e.what());
}

// It has been reading its rules and its file beside the loading of the first scene.
void OtherSide::MeetEmbedded() {
  if (!embedded->Started()) {
    LogWarning("the game's server has not started, so this run is offline");
    return embedded.reset();
  }
  MeetInProcess(*embedded);
}

// The game knows only the address without the secret, so no log and no file can show it.
void OtherSide::MeetInProcess(server::Server& server) {
  inProcess = &server;
  WebRequest::Divert(server.Address() + "/", server.Url() + "/");
  Meet(server.Address());
}

void OtherSide::Meet(std::string url) {
  environment = std::make_shared<ZkvEnvironment>(std::move(url));
  address = environment->BaseUrl();
  auto& engine = Engine::Get();
  // In a window the server counts as the network, whatever the machine has.
  if (engine.Options().window)
    Device::PretendNetwork(Reachability::LOCAL);
  else
    engine.On(Engine::Phase::FRAME_END, "answers of the server", [this] { AwaitAnswers(); });
}

// A stepped second lasts some milliseconds: every limit would pass before the first answer. So a frame ends
// only when each request has its answer, or rests at the server. Of a server in another process that isn't
// known, and a request is taken to rest when it has been under way for a while.
void OtherSide::AwaitAnswers() const {
  const auto patience = inProcess ? 20'000ms : 500ms;
  if (inProcess) inProcess->Tick();
  for (;; std::this_thread::sleep_for(50us)) {
    const auto open = WebRequest::UnderWay(address + "/");
    if (open.empty()) return;
    const auto held = inProcess ? inProcess->Held() : std::vector<int>();
    auto rests = [&](const std::shared_ptr<WebRequest>& request) {
      if (steady_clock::now() - request->began > patience) return true;
      return !request->canceled && std::ranges::count(held, request->localPort.load()) > 0;
    };
    if (std::ranges::all_of(open, rests)) return;
  }
}

void OtherSide::Register(ContainerBuilder& builder) {
  if (embedded) MeetEmbedded();
  if (environment) builder.RegisterInstance(environment).As<IZkvEnvironment>();
  if (!address.empty()) {
    builder.Register<LocalConnectivity>().As<IInternetConnectivity>().SingleInstance();
    return;
  }
  builder
      .RegisterFactory(
          [](Container&) { return std::make_shared<InternetConnectivity>(Addresses::Get().probe); })
      .As<IInternetConnectivity>()
      .SingleInstance();
}
