"""Loaded by Python itself when startMoto.ts starts moto_server with this folder on PYTHONPATH.

Ends moto with its starter, makes it answer about three times as fast as it does alone, and corrects it.
"""

import functools
import io
import os
import sys
import threading
import traceback
from importlib.machinery import PathFinder
from importlib.util import module_from_spec


def end_with_starter():
    """Standard input is a pipe that the system closes when the starter dies, however it dies."""
    while os.read(0, 1):
        pass
    if "functions" in sys.modules:
        sys.modules["functions"].end_all()
    os._exit(0)


threading.Thread(target=end_with_starter, daemon=True).start()

# Some installations of Python come with a file of this name, which ours hides.
hidden = PathFinder.find_spec("sitecustomize", [p for p in sys.path if p != os.path.dirname(__file__)])
if hidden:
    hidden.loader.exec_module(module_from_spec(hidden))

from moto.moto_server.werkzeug_app import DomainDispatcherApplication  # noqa: E402
from turns import one_at_a_time  # noqa: E402
from werkzeug.serving import BaseWSGIServer, WSGIRequestHandler  # noqa: E402
from werkzeug.test import run_wsgi_app  # noqa: E402


def answer(self):
    """Answers a request and keeps the connection open, which werkzeug closes after each one."""
    environ = self.make_environ()
    size = int(environ.get("CONTENT_LENGTH") or 0)
    try:
        chunked = environ.get("wsgi.input_terminated")
        body = environ["wsgi.input"].read() if chunked else self.rfile.read(size)
    except OSError:
        body = None
    if body is None or len(body) < size:  # cut off on its way: nothing may be stored
        self.close_connection = True
        return
    environ.update({"wsgi.input": io.BytesIO(body), "wsgi.input_terminated": True})
    environ["CONTENT_LENGTH"] = str(len(body))
    try:
        with one_at_a_time:
            parts, status, headers = run_wsgi_app(self.server.app, environ, buffered=True)
    except Exception:
        error = traceback.format_exc(limit=-3)
        print(error, file=sys.stderr)
        parts, status, headers = [error.encode()], "500 moto failed", [("Content-Length", len(error.encode()))]
    lines = [f"HTTP/1.1 {status}\r\n", *(f"{name}: {value}\r\n" for name, value in headers), "\r\n"]
    head, body = "".join(lines).encode("latin-1"), b"".join(parts)
    if len(body) < 100_000:
        self.wfile.write(head + body)
    else:
        self.wfile.write(head)
        self.wfile.write(body)


WSGIRequestHandler.protocol_version = "HTTP/1.1"
WSGIRequestHandler.run_wsgi = answer

# It looks through moto's folders for every request.
find_backend = functools.cache(DomainDispatcherApplication.get_backend_for_host)


def get_backend_for_host(self, host):
    backend = find_backend(self, host)
    if backend == "awslambda":
        import functions  # noqa: F401
    return backend


DomainDispatcherApplication.get_backend_for_host = get_backend_for_host

log_startup = BaseWSGIServer.log_startup


def tell_port(self):
    """Functions ask AWS at this port, which the system has chosen."""
    os.environ["MOTO_PORT"] = str(self.port)
    log_startup(self)


BaseWSGIServer.log_startup = tell_port

import accesspoints  # noqa: E402, F401
import corrections  # noqa: E402, F401
import deletions  # noqa: E402, F401
import events  # noqa: E402, F401
import knowledge_bases  # noqa: E402, F401
import listings  # noqa: E402, F401
import managed_policies  # noqa: E402, F401
import packages  # noqa: E402, F401
import percentiles  # noqa: E402, F401
import s3_select  # noqa: E402, F401
import storage_lens  # noqa: E402, F401
import table_regions  # noqa: E402, F401
import vectors  # noqa: E402, F401
