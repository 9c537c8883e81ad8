#include "shell/CheckOnOff.h"

#include "fx/Sounds.h"

static const Register<CheckOnOff> type;

void CheckOnOff::Bind(Fields& f) { f("onOb", onOb)("offOb", offOb); }

void CheckOnOff::Set(bool isOn, bool playsound) {
  if (playsound && Sounds::Instance) Sounds::Instance->Play_Click_Tic();
  onOb->SetActive(isOn);
  offOb->SetActive(!isOn);
}
