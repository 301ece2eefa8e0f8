// While it lives, nobody writes to the terminal: libraries below SDL say pages about devices that aren't there, and
// SDL_GetError() says it in a line.
#pragma once
#include <fcntl.h>
#include <unistd.h>

namespace M {

struct Silence {
  const int terminal = dup(STDERR_FILENO), nowhere = open("/dev/null", O_WRONLY | O_CLOEXEC);
  Silence() { dup2(nowhere, STDERR_FILENO); }
  Silence(const Silence&) = delete;
  ~Silence() {
    dup2(terminal, STDERR_FILENO);
    close(terminal);
    close(nowhere);
  }
};

}
