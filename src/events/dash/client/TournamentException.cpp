#include "events/dash/client/TournamentException.h"

#include "framework/Json.h"

TournamentException TournamentException::Refusal(const std::string& response, std::string message) {
  TournamentException error(std::move(message));
  DorraDashErrorInfo info;
  if (!FromJson(response, info)) return error;
  error.ErrorInfo = info;
  for (auto known : EnumList<DorraDashServerError>)
    if (int(known) == info.code) error.ErrorCode = known;
  return error;
}
