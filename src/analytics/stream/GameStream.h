// The game's event stream, from the building of the services to their end: files in "EventStream" of the data
// folder, compressed posts to the backend of the environment. At a clean exit it saves what is still open.
#pragma once

#include "eventstream/DefaultContainer.h"

class IZkvEnvironment;
class StreamLink;

class GameStream final : public Tracked {
 public:
  GameStream(std::shared_ptr<IZkvEnvironment> environment, std::shared_ptr<IDtoFormatter> formatter);
  ~GameStream() override { Close(); }

  const std::shared_ptr<eventstream::IZkvEventStream>& Facade() const { return facade; }
  bool FlushWithin(std::chrono::milliseconds patience);  // true: all events so far are stored

 private:
  void Close();

  const std::shared_ptr<StreamLink> link;
  const eventstream::DefaultContainer pipeline;
  const std::shared_ptr<eventstream::IZkvEventStream> facade;
};
