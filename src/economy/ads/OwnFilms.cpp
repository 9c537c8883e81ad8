#include "economy/ads/OwnFilms.h"

#include "engine/Resources.h"
#include "engine/Text.h"
#include "engine/Time.h"
#include "shell/MainManager.h"

static const Register<FilmWindow> type;

void OwnFilms::Show(const std::string&, std::function<void(ShowResult)> result) {
  if (MainManager::Instance) running = Instantiate(LoadTemplate("UI/Film"), MainManager::Instance->Owner());
  if (!running) return result(ShowResult::Failed);
  running->Get<FilmWindow>()->Play(std::move(result));
}

void FilmWindow::Bind(Fields& f) {
  StackableWindow::Bind(f);
  f("countdown", countdown)("progress", progress)("length", length);
}

void FilmWindow::Play(std::function<void(ShowResult)> answer) {
  result = std::move(answer);
  Enter();
  StartRoutine(Run());
}

Routine FilmWindow::Run() {
  for (float played = 0; played < length; played += Time::RealDelta()) {
    countdown->text = std::to_string(int(std::ceil(length - played)));
    progress->fill = played / length;
    co_await NextFrame();
  }
  End(ShowResult::Finished);
}

void FilmWindow::End(ShowResult outcome) {
  if (!Leave()) return;
  auto answer = std::move(result);
  Destroy(Owner());
  answer(outcome);
}
