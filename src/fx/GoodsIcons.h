// Pictures and names of goods. With the energy system on, every heart is a battery and every word about lives
// one about energy; that is asked anew at each call. In content files:
//   <image><SwapHeartSprite ImageID="InfiniteLife"/></image>
//   <text><GetLivesText tag="REFILL_FULL_INFO"/></text>
#pragma once

#include <string_view>

#include "engine/Component.h"
#include "engine/Sprite.h"

class Image;
class PlokBricksConfigurator;
struct Ware;

class IGetLivesIcon {
 public:
  virtual ~IGetLivesIcon() = default;
  virtual SpriteRef GetLifeSprite(bool highRes) const = 0;
  virtual SpriteRef GetUnlimitedLivesSprite(bool highRes) const = 0;
  virtual SpriteRef GetUnlimitedLivesOverlaySprite() const = 0;
  virtual SpriteRef GetEmptyLifeSprite() const = 0;
};

class IGetSpriteBySkuId {
 public:
  virtual ~IGetSpriteBySkuId() = default;
  virtual SpriteRef GetRewardSprite(int reward, bool highRes) const = 0;  // none, and logged, for no goods
};

class GoodsIcons final : public IGetLivesIcon, public IGetSpriteBySkuId {
 public:
  explicit GoodsIcons(std::shared_ptr<PlokBricksConfigurator> configurator) : art(std::move(configurator)) {}

  SpriteRef GetLifeSprite(bool highRes) const override;
  SpriteRef GetUnlimitedLivesSprite(bool highRes) const override;
  SpriteRef GetUnlimitedLivesOverlaySprite() const override;
  SpriteRef GetEmptyLifeSprite() const override;
  SpriteRef GetRewardSprite(int reward, bool highRes) const override;

  static std::string_view NameKey(const Ware& ware);

 private:
  std::shared_ptr<PlokBricksConfigurator> art;
};

enum class LivesTextTag {
  SMS_LIFE_SEND_INFO,
  CONNECT_FACEBOOK_INFO,
  LIVES,
  REFILL_FULL_INFO,
  REFILL_NOTIFY_ME,
  NOTIF_LIVES,
  LIVES_RECEIVED,
  VIDEO_REWARD_LIFE,
  HAT_TRICK_INFO,
};

// Words the label of its object, and anew when the server changes lives into energy.
class GetLivesText final : public Component {
 public:
  static std::string_view Key(LivesTextTag tag);  // in the wording of the moment
  void OnEnable() override;
  void Bind(Fields& f) override;

 private:
  void Show();

  LivesTextTag tag = LivesTextTag::LIVES;
};

enum class LifeImageIDEnum { FullLife, InfiniteLife, EmptyLife, InfiniteLifeOverlay };

// Chooses the sprite of an image in the same way.
class SwapHeartSprite final : public Component {
 public:
  void OnEnable() override;
  void Bind(Fields& f) override;

 private:
  void Show();

  LifeImageIDEnum ImageID = LifeImageIDEnum::FullLife;
  Ref<Image> ImageToUpdate;  // none: that of its own object
};
