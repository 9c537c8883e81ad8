// The daily calendar, its older weekday form, and the offer to double a prize.
#pragma once

class ContainerBuilder;

void RegisterCalendarServices(ContainerBuilder& builder);
