"""Keeps a handler from the user's files and from other programs, as far as Python itself can."""
import os
import re
import site
import sys

FILES = {
    "open",
    "os.chmod",
    "os.link",
    "os.listdir",
    "os.remove",
    "os.rename",
    "os.rmdir",
    "os.scandir",
    "os.truncate",
}
PROGRAMS = {"os.exec", "os.posix_spawn", "os.spawn", "os.startfile", "os.system", "pty.spawn", "subprocess.Popen"}
# Where the machines of a cloud find their own keys.
MACHINE_KEYS = re.compile(r"^(::ffff:)?169\.254\.|^fe80:|^fd00:ec2:", re.IGNORECASE)


def keep_apart(own_folder):
    """Holds until this process ends."""
    home = os.path.join(os.path.realpath(os.path.expanduser("~")), "")
    packages = os.path.join(site.getuserbase() or own_folder, "lib")
    known = tuple(
        os.path.join(os.path.realpath(path), "")
        for path in (own_folder, sys.prefix, sys.base_prefix, packages, os.path.dirname(__file__))
    )

    def is_private(path):
        real = os.path.join(os.path.realpath(os.fsdecode(path)), "")
        if re.match(r"/proc/.*/(environ|mem)/$", real):
            return True
        return real.startswith(home) and not real.startswith(known)

    def check(event, arguments):
        if event in FILES:
            for path in arguments:
                if isinstance(path, (str, bytes, os.PathLike)) and is_private(path):
                    raise PermissionError(13, "A simulated handler cannot reach the user's files", path)
        elif event in PROGRAMS:
            raise PermissionError(13, "A simulated handler cannot start other programs")
        elif event == "socket.connect":
            address = arguments[1]
            if not isinstance(address, tuple) or MACHINE_KEYS.match(str(address[0])):
                raise PermissionError(13, "A simulated handler cannot connect there")

    sys.addaudithook(check)
