// Rewarded videos.
#pragma once

class ContainerBuilder;

void RegisterAdsServices(ContainerBuilder& builder);
