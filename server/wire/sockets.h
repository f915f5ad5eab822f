#pragma once

// What the game port and the web port both need of the system.
#include <cstddef>

struct sockaddr;

namespace server {

// A socket that listens on 127.0.0.1 and nowhere else, or -1. Port 0 becomes a free one.
int listenOn(int& port);

// Every user of this computer reaches 127.0.0.1. True also where the system does not tell whose the client is.
bool ofOwnUser(const sockaddr& client, int port);

// A write to a connection that the client has closed still succeeds, so ask first.
bool hungUp(int fd);

// The client has closed without having read everything.
bool wasReset(int fd);

// Connections of one port: a flood on it leaves files for the others, and memory.
size_t mostConnections();

}  // namespace server
