// The clan's task: how far the members have come together, and what each of them gave.
#include "engine/Time.h"
#include "social/clans/UIChallengeBoard.h"
#include "social/clans/UITabbedWindow.h"

using namespace ClanScreens;

namespace {

class UIClanTask final : public UIChallengeBoard, public IPageWithNews {
 public:
  void Open(float delay, const PopupArgs&) override {
    if (const auto gateway = Gateway(); gateway && !IsOpen()) {
      gateway->OnClanTaskChanged.Add(*this, &UIClanTask::OnChallengeChanged);
      gateway->OnClanTaskStarted.Add(*this, &UIClanTask::OnChallengeChanged);
    }
    UIChallengeBoard::Open(delay, {});
    GetChallengeData();
  }

  void Close() override {
    if (const auto gateway = Gateway()) {
      gateway->OnClanTaskChanged.RemoveOwner(*this);
      gateway->OnClanTaskStarted.RemoveOwner(*this);
    }
    StopWaiting();
    m_claim->SetActive(false);
    UIChallengeBoard::Close();
  }

  bool HasNews() const override {
    if (!OwnClan() || Gateway()->LastClanTask().empty()) return false;
    const ClanTaskData& task = *OwnClan()->clanTask;
    return task.id != Gateway()->LastClanTask() || IsOver(task);
  }

  void OnClaimButton() {
    Claim(*this, Gateway() ? Gateway()->LastClanTask() : "", &GameSparksManager::ConsumeClanTaskReward);
  }

  void OnUpdate() override {
    if (Time::Real() > m_nextCheck) RefreshTimer();
  }

  void Bind(Fields& f) override {
    UIChallengeBoard::Bind(f);
    f("m_progressBar", m_progressBar)("m_progressText", m_progressText)("m_timerText", m_timerText);
    f("m_minNonZeroFill", m_minNonZeroFill)("m_maxIncompleteFill", m_maxIncompleteFill);
    f("m_claimText", m_claimText)("m_claim", m_claim)("m_timerRoot", m_timerRoot);
    f("m_successRoot", m_successRoot)("hint", hint)("OnClaimButton", &UIClanTask::OnClaimButton);
  }

 private:
  void GetChallengeData() {
    if (!Gateway()) return SetChallengeData(nullptr);
    Find<ClanTaskData>(ChallengeType::CLAN_TASK, Gateway()->LastClanTask(),
                       &GameSparksManager::ConsumeClanTaskReward);
  }

  void OnChallengeChanged() { Remembers() ? SetChallengeData(m_challenge) : GetChallengeData(); }

  void SetChallengeData(std::shared_ptr<ChallengeData> challenge) override {
    UIChallengeBoard::SetChallengeData(challenge);
    const auto task = std::dynamic_pointer_cast<ClanTaskData>(challenge);
    m_scoreToWin = task ? task->scoreToWin : ClanTaskData::SCORE_TO_WIN;
    m_score = task ? std::min(task->score, m_scoreToWin) : 0;
    m_progressText->text = fmt::format("{} / {}", m_score, m_scoreToWin);
    m_progressBar->fill = Fill();
    RefreshTimer();
  }

  // The first point is seen, and so is the last one that is missing.
  float Fill() const {
    if (m_score >= m_scoreToWin) return 1;
    if (m_score < 1) return 0;
    return std::clamp(float(m_score) / float(m_scoreToWin), m_minNonZeroFill, m_maxIncompleteFill);
  }

  void RefreshTimer() {
    m_nextCheck = Time::Real() + 1;
    const bool reached = Remembers() && m_score >= m_scoreToWin;
    const bool finished = reached || ShowTimeLeft(m_timerText);
    m_timerRoot->SetActive(Remembers() && !reached);
    m_claim->SetActive(finished);
    m_claimText->SetTagText(reached && Gateway() && !Gateway()->LastClanTask().empty() ? "CLAIM"
                                                                                       : "CONTINUE");
    m_successRoot->SetActive(reached);
    hint->SetActive(!finished);
  }

  Ref<Image> m_progressBar;
  Ref<Text> m_progressText;
  Ref<FxLanguage> m_timerText, m_claimText;
  Ref<SceneObject> m_claim, m_timerRoot, m_successRoot;
  Ref<SceneObject> hint;  // how points are won; it stands where the button will
  float m_minNonZeroFill = 0.04f, m_maxIncompleteFill = 0.96f;
  int m_score = 0, m_scoreToWin = ClanTaskData::SCORE_TO_WIN;
  double m_nextCheck = 0;
};
const Register<UIClanTask> type;

}  // namespace
