// The start-up steps of module pb, which run in order and are undone in reverse. Only pbRuntimeStartup and
// pbRuntimeShutdown call these. The three texts describe the application and may be null.
#pragma once

void pb___RuntimeComponentsStartup(const char* identifier, const char* friendlyName, const char* version);
void pb___RuntimeComponentsShutdown();
