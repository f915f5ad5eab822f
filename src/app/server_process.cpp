#include "app/server_process.h"

#include <fcntl.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <filesystem>

#include "base/loopback_ports.h"

namespace {

std::string programBeside(const char* name) {
  std::error_code none;
  const std::filesystem::path folder = std::filesystem::read_symlink("/proc/self/exe", none).parent_path();
  for (const char* place : {"", "server/", "../server/"}) {
    if (std::filesystem::exists(folder / place / name, none)) return folder / place / name;
  }
  return name;
}

[[noreturn]] void becomeServer(const std::string& program, const std::string& config, const std::string& log,
                               const char* option, int out) {
  prctl(PR_SET_PDEATHSIG, SIGTERM);
  if (!config.empty()) setenv("GAME_CONFIG", config.c_str(), 1);
  const int file = open(log.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
  if (file >= 0) dup2(file, STDERR_FILENO);
  dup2(out, STDOUT_FILENO);
  execl(program.c_str(), program.c_str(), option, nullptr);
  _exit(127);
}

}  // namespace

ServerProcess::ServerProcess(std::string config, std::string log, const char* option)
    : config_(std::move(config)), log_(std::move(log)), option_(option) {}

bool ServerProcess::start() {
  if (running()) return true;
  const std::string program = programBeside("quillora-server");
  int ends[2];
  if (pipe2(ends, O_CLOEXEC) != 0) return false;
  child_ = fork();
  if (child_ == 0) becomeServer(program, config_, log_, option_, ends[1]);
  close(ends[1]);
  char line[128] = {};
  const ssize_t length = read(ends[0], line, sizeof line - 1);  // "ready: …", or the end of a server that gave up
  close(ends[0]);
  if (length > 0 && std::sscanf(line, "ready: web %d, socket %d", &webPort_, &gamePort_) == 2) return true;
  stop(SIGTERM);
  return false;
}

void ServerProcess::stop(int signal) {
  if (child_ > 0) {
    ::kill(child_, signal);
    waitpid(child_, nullptr, 0);
  }
  child_ = -1;
}

void ServerProcess::end() {
  stop(SIGTERM);
}

void ServerProcess::kill() {
  stop(SIGKILL);
}

void ServerProcess::useItsPorts() const {
  useLoopbackPorts(webPort_, gamePort_);
}
