#include "economy/calendar/Services.h"

#include "economy/calendar/DailyCalendarController.h"

void RegisterCalendarServices(ContainerBuilder& builder) {
  builder.Register<DailyCalendarConfig>().As<IDailyCalendarConfig>().SingleInstance();
  builder.Register<DailyCalendarController>()
      .As<IDailyCalendarController>()
      .As<DailyCalendarController>()
      .SingleInstance();
}
