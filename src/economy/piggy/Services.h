// The piggy bank.
#pragma once

class ContainerBuilder;

void RegisterPiggyBankServices(ContainerBuilder& builder);
