// The input field of Widgets.h: takes the keyboard and shows what is typed.
#include <SDL_keyboard.h>

#include "engine/Text.h"
#include "engine/Widgets.h"
#include "engine/input/InputState.h"

static const Register<InputField> inputField;

namespace {
// In UTF-8 the later bytes of a character look like 10xxxxxx. Of C3 A9, an é, C3 starts it and A9
// does not.
bool StartsCharacter(char c) { return (static_cast<unsigned char>(c) & 0xC0) != 0x80; }
}  // namespace

void InputField::Bind(Fields& f) {
  f("value", value)("limit", limit)("lines", lines)("digits", digits)("label", label)("placeholder",
                                                                                      placeholder);
}

bool InputField::Focused() const { return InputState::Get().focused.Get() == this; }

void InputField::Focus() {
  auto& focused = InputState::Get().focused;
  if (Focused() || !ActiveAndEnabled()) return;
  // Before the keyboard is started below, because the other field's Blur stops it.
  if (focused) focused->Blur();
  focused = *this;
  valueAtFocus = value;
  SDL_StartTextInput();
}

// Gives up the keyboard without telling anyone. False if the field did not have it, so that Blur
// and Cancel report an end once.
bool InputField::LetGo() {
  if (!Focused()) return false;
  InputState::Get().focused = nullptr;
  SDL_StopTextInput();
  return true;
}

void InputField::Blur() {
  if (LetGo()) onEnd(value);
}

void InputField::Cancel() {
  if (!LetGo()) return;
  // The old text is back before anyone hears of it, and onChange comes only if it differs.
  if (std::exchange(value, valueAtFocus) != valueAtFocus) onChange(value);
  onCancel();
}

void InputField::Take(std::string_view typed) {
  std::string before = value;
  // The limit counts characters, not bytes.
  int count = int(std::count_if(value.begin(), value.end(), StartsCharacter));
  for (std::size_t i = 0; i < typed.size();) {
    std::size_t end = i + 1;
    while (end < typed.size() && !StartsCharacter(typed[end])) end++;
    auto character = typed.substr(i, end - i);
    i = end;
    char c = character[0];
    bool control = (c >= 0 && c < ' ' && !(c == '\n' && lines)) || c == 0x7F;
    // Skips one character and goes on with the rest: "1a2" in a digits field adds "12".
    if (control || (digits && (c < '0' || c > '9')) || (limit > 0 && count >= limit)) continue;
    value += character;
    count++;
  }
  if (value != before) onChange(value);
}

void InputField::TakeKey(std::string_view key) {
  // Takes off the later bytes of the last character, then its first, so no half character remains.
  if (key == "Backspace" && !value.empty()) {
    while (!StartsCharacter(value.back()) && value.size() > 1) value.pop_back();
    value.pop_back();
    onChange(value);
  } else if (key == "Return" || key == "Keypad Enter") {
    lines ? Take("\n") : Blur();
  } else if (key == "Escape") {
    Cancel();
  }
}

void InputField::OnClick(const Touch&) { Focus(); }
// Puts back the text from before the focus; without focus nothing happens.
void InputField::OnDisable() { Cancel(); }

void InputField::OnUpdate() {
  if (label) {
    label->markup = false;  // what somebody types is no markup
    label->text = Focused() ? value + "|" : value;
  }
  if (placeholder) placeholder->SetEnabled(value.empty() && !Focused());
}
