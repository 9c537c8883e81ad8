// Whom this run of the game talks to: nobody, a server on this machine (its own, unless it is given one), or
// the backend that the build names. Chosen before the container is built, which reads the address.
#pragma once

#include <memory>
#include <string>

class ContainerBuilder;
class IZkvEnvironment;
struct GameOptions;
namespace server {
class Server;
}

class OtherSide {
 public:
  static OtherSide& Get();  // of the running engine
  OtherSide();
  ~OtherSide();

  void Choose(const GameOptions& options);

  // The environment, if any, and whether the game is online. Waits for the start of the game's own server.
  void Register(ContainerBuilder& builder);
  // Known after Register. None: there is nobody; the offline stand-in serves this run, and no login is tried.
  std::shared_ptr<IZkvEnvironment> Environment() const { return environment; }

 private:
  void Embed(bool developers);
  void MeetEmbedded();
  void MeetInProcess(server::Server& server);
  void Meet(std::string url);
  void AwaitAnswers() const;

  std::shared_ptr<IZkvEnvironment> environment;
  std::string address;  // of a server on this machine
  std::unique_ptr<server::Server> embedded;
  server::Server* inProcess = nullptr;  // the embedded one, or a test's
};
