// The developers' tools: windows that drive the hosted backend, and keys that open them. The keys stand in
// content/Developer/Desk.xml. A player's game never calls this.
#pragma once

void StartDeveloperTools();
