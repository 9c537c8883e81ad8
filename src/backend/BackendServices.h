// The road to a backend that is there: the transport with its layers, the libraries' log and their storage.
// Whoever calls this also registers an IZkvEnvironment. What travels on it stands in WhatIsSent.md.
#pragma once

class ContainerBuilder;

void RegisterBackendAccess(ContainerBuilder& builder);
