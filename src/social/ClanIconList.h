// The badges that a clan can choose from: content/ClanIconList.xml. A clan's icon code is a place in this
// list, so new badges go to its end. A screen binds the asset by its path: m_clanIconList="ClanIconList".
#pragma once

#include "engine/Graphic.h"
#include "engine/Resources.h"

struct ClanIconData {
  void Set(Ref<Image> icon, Ref<Image> bkg) const;  // either may be none
  void Bind(Fields& f);

  SpriteRef sprite;
  Color foreground, background;  // of the sign, and of the shield behind it ("clanShield")
};

class ClanIconList final : public DataAsset {
 public:
  static std::shared_ptr<const ClanIconList> Load(std::string_view path = "ClanIconList");
  void Bind(Fields& f) override;

  const std::vector<ClanIconData>& All() const { return m_icons; }
  // The first badge for what is no number, the last for one past the end.
  const ClanIconData& GetIcon(std::string_view iconCode) const;
  void Set(std::string_view iconCode, Ref<Image> icon, Ref<Image> bkg) const;

  std::vector<ClanIconData> m_icons;
};
