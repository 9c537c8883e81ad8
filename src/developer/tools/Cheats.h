// The shape of a panel of cheats: its pages, formats and keys, and how a cheat would be defined. The game has
// no cheat, so the panel draws nothing and answers no key.
#pragma once

#include <any>
#include <functional>

#include "engine/Component.h"
#include "framework/MessageHub.h"
#include "framework/ServiceLocator.h"

enum class DynamicGUIElementContext { All, Gameplay, Map };
enum class DynamicGUIElementType { Button, TextInput };
enum class CheatGUIButtonType { Slimline, Large };

struct CheatsFunctionality {
  LazySLV<IMessageHub> _inGameMessageBus{"Game"};
};

struct CheatsDefinition {
  enum class OutputType { Void, String, Int, Float, Bool };
  struct CheatGUIDesign {
    CheatGUIButtonType GUIFormat;
    DynamicGUIElementType GUIType;
  };
  struct CheatDefine {
    std::string Hotkey, Command, CommandDescription;
    std::function<void(const std::any&)> Output;
    CheatsDefinition::OutputType OutputType{};
    std::string GuiPageID, GuiTextContent;
    DynamicGUIElementContext GuiContext{};
    CheatGUIDesign GuiDesign{};
  };

  CheatGUIDesign normalTextInput{CheatGUIButtonType::Large, DynamicGUIElementType::TextInput};
  CheatGUIDesign normalButton{CheatGUIButtonType::Large, DynamicGUIElementType::Button};
  CheatGUIDesign slimTextInput{CheatGUIButtonType::Slimline, DynamicGUIElementType::TextInput};
  CheatGUIDesign slimButton{CheatGUIButtonType::Slimline, DynamicGUIElementType::Button};
  std::vector<CheatDefine> allCheats;
};

class Cheats final : public Component {
 public:
  struct CheatHotkeyDefinition {
    std::string Key;
    DynamicGUIElementContext Context{};
    std::function<void(const std::any&)> Action;
  };
  struct CheatGUIFormat {
    std::string style;
    float elementWidth = 0, elementHeight = 0, separation = 0, posX = 0;
  };
  struct CheatGUIElement {
    DynamicGUIElementContext context{};
    CheatGUIButtonType formatType{};
    DynamicGUIElementType elementType{};
    std::function<void(const std::string&)> action;
    std::string contentText;
  };
  struct CheatGUIPage {
    std::string title;
    std::vector<CheatGUIElement> elements;
  };

  IMessageHub* GameMessageHub() const { return _inGameMessageBus.Value(); }

  CheatsFunctionality functionality;
  CheatsDefinition definition;
  float startingYPosition = 0;
  CheatGUIFormat slimlineFormat, largeFormat;
  bool showCheats = false;
  std::vector<std::pair<Area, float>> dynamicElementsPos;
  int pageNumber = 0;
  std::vector<CheatGUIPage> dynamicGuiElements;
  std::vector<CheatHotkeyDefinition> hotKeyCheats;

 private:
  LazySLV<IMessageHub> _inGameMessageBus{"Game"};
};
