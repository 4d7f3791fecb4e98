// The components of module pb, started in order and stopped in reverse.
#pragma once

void pb___RuntimeComponentsStartup(const char* identifier, const char* friendlyName, const char* version);
void pb___RuntimeComponentsShutdown();
