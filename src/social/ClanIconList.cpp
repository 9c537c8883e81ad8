#include "social/ClanIconList.h"

static const RegisterData<ClanIconList> type;

void ClanIconData::Bind(Fields& f) {
  f("sprite", sprite)("foreground", foreground)("background", background);
}

void ClanIconData::Set(Ref<Image> icon, Ref<Image> bkg) const {
  if (icon) {
    icon->sprite = sprite;
    icon->color = foreground;
  }
  if (bkg) bkg->color = background;
}

std::shared_ptr<const ClanIconList> ClanIconList::Load(std::string_view path) {
  return LoadData<ClanIconList>(path);
}

void ClanIconList::Bind(Fields& f) { f("m_icons", m_icons); }

const ClanIconData& ClanIconList::GetIcon(std::string_view iconCode) const {
  static const ClanIconData blank;
  if (m_icons.empty()) return blank;
  std::int64_t index = 0;
  if (!values::ReadWhole(iconCode, index)) index = 0;
  return m_icons[std::size_t(std::clamp<std::int64_t>(index, 0, std::ssize(m_icons) - 1))];
}

void ClanIconList::Set(std::string_view iconCode, Ref<Image> icon, Ref<Image> bkg) const {
  GetIcon(iconCode).Set(icon, bkg);
}
