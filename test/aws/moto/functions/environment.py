"""Processes in which functions run."""

import json
import os
import queue
import shutil
import subprocess
import sys
import tempfile
import threading
import time
import zipfile
from io import BytesIO
from pathlib import Path
from uuid import uuid4

runtimes = Path(__file__).parent / "runtimes"
# What Lambda brings along for every function.
provided = {
    "node": (Path(__file__).parents[4] / "node_modules", ["@aws-sdk", "@smithy"]),
    "python": (
        Path(__import__("boto3").__file__).parents[1],
        ["boto3", "botocore", "s3transfer", "jmespath", "dateutil", "urllib3", "six.py"],
    ),
}
# What AWS's own layers bring along, by their names.
layers = {
    "AWSLambdaPowertoolsTypeScript": (provided["node"][0], ["@aws-lambda-powertools"]),
    "AWSLambdaPowertoolsPython": (Path(__file__).parent / "layers", ["aws_lambda_powertools.py"]),
}
# Loading a function may take longer here than at AWS, beside many other tests.
longest_start = 60


class Environment:
    """A process that runs one function, one event after another, in a folder of its own."""

    def __init__(self, package, runtime, variables, layer_arns):
        self.folder = Path(tempfile.mkdtemp(prefix="corvane-test-function-"))
        self.mark = uuid4().hex
        self.lines = queue.Queue()
        self.stream = time.strftime(f"%Y/%m/%d/[{variables['AWS_LAMBDA_FUNCTION_VERSION']}]{uuid4().hex}")
        task, temporary = self.folder / "task", self.folder / "tmp"
        temporary.mkdir()
        unpack(package, task)
        language = "node" if runtime.startswith("node") else "python"
        own = self.folder / "node_modules"  # where Node.js looks behind the function's own
        own.mkdir()
        attached = [part for name, part in layers.items() if any(f":{name}" in arn for arn in layer_arns)]
        for source, names in [provided[language], *attached]:
            for name in names:
                (own / name).symlink_to(source / name)
        script = str(runtimes / f"{language}.{'mjs' if language == 'node' else 'py'}")
        node = os.environ.get("CORVANE_TEST_NODE", "node")
        program = [node, script] if language == "node" else [sys.executable, "-S", "-B", script]
        self.process = subprocess.Popen(
            [*program, self.mark, str(own)],
            cwd=task,
            env={
                "PATH": os.environ["PATH"],
                "TMPDIR": str(temporary),
                "LAMBDA_TASK_ROOT": str(task),
                **variables,
            },
            stdin=subprocess.PIPE,
            stdout=subprocess.PIPE,
            stderr=subprocess.STDOUT,
            start_new_session=True,
        )
        threading.Thread(target=self.listen, daemon=True).start()
        self.is_ready = False

    def listen(self):
        for line in self.process.stdout:
            self.lines.put(line.decode(errors="replace"))
        self.lines.put(None)

    def run(self, event, context, seconds):
        """Answers with the result or the error, and with what was printed."""
        log = []
        if not self.is_ready:
            self.is_ready = self.receive(log, time.monotonic() + longest_start) is not None
        asked = {"event": event, "context": context, "deadline": (time.time() + seconds) * 1000}
        try:
            self.process.stdin.write(f"{json.dumps(asked)}\n".encode())
            self.process.stdin.flush()
        except OSError:
            pass  # it has ended: that is seen at once
        reply = self.receive(log, time.monotonic() + seconds)
        if reply is None:
            self.end()
            request = f"RequestId: {context['awsRequestId']} Error:"
            reply = {
                "error": {
                    "errorType": "Sandbox.Timedout" if self.is_late else "Runtime.ExitError",
                    "errorMessage": f"{request} Task timed out after {seconds:.2f} seconds"
                    if self.is_late
                    else f"{request} Runtime exited with error: exit status {self.process.returncode}",
                }
            }
            log.append(f"{reply['error']['errorMessage']}\n")
        return reply, "".join(log)

    def receive(self, log, until):
        """Waits for the next answer. There is none when the process ends, or takes too long."""
        self.is_late = False
        while True:
            try:
                line = self.lines.get(timeout=max(0, until - time.monotonic()))
            except queue.Empty:
                self.is_late = True
                return None
            if line is None:
                return None
            if line.startswith(self.mark):
                if log and log[-1] == "\n":
                    log.pop()  # it stands before every answer
                return json.loads(line[len(self.mark) :])
            log.append(line)

    def end(self):
        """Ends it with all that it has started."""
        try:
            os.killpg(self.process.pid, 9)
        except ProcessLookupError:
            pass
        self.process.wait()
        shutil.rmtree(self.folder, ignore_errors=True)


def unpack(package, folder):
    """Unpacks as Lambda does: a program can only be started where the package says so."""
    with zipfile.ZipFile(BytesIO(package)) as archive:
        for entry in archive.infolist():
            path = archive.extract(entry, folder)
            mode = entry.external_attr >> 16 & 0o777
            if mode and not entry.is_dir():
                os.chmod(path, mode)
