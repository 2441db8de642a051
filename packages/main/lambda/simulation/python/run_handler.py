"""Calls one handler once, as Lambda would, and ends."""
import importlib.util
import json
import os
import sys
import time
import traceback

import stand_ins
from journal import Journal
from keep_apart import keep_apart

folder = sys.argv[1]


def read(name):
    with open(os.path.join(folder, name), encoding="utf-8") as file:
        return json.load(file)


def call_handler():
    path = os.path.join(folder, "handler.py")
    spec = importlib.util.spec_from_file_location("lambda_handler_module", path)
    module = importlib.util.module_from_spec(spec)
    spec.loader.exec_module(module)
    handler = getattr(module, "lambda_handler", None) or getattr(module, "handler", None)
    if not callable(handler):
        raise RuntimeError("Handler export was not found.")
    context = stand_ins.LambdaContext()
    context.aws_request_id = "mirelo-simulation"
    context.function_name = "local-simulation"
    context.memory_limit_in_mb = "256"
    context.get_remaining_time_in_millis = lambda: 30000
    return handler(payload, context)


# From now on the time counts.
print(flush=True)
start = time.monotonic()
journal = Journal(os.path.join(folder, "journal.jsonl"))
payload = read("payload.json")
stand_ins.register(journal, read("fixtures.json"))
os.environ.update(read("environment.json"))
sys.path[0] = folder
keep_apart(folder)


def end(**outcome):
    journal.end({**outcome, "durationMs": int((time.monotonic() - start) * 1000)})


try:
    end(success=True, result=call_handler())
except Exception as error:
    end(success=False, error=str(error), stack=traceback.format_exc())
sys.stdout.flush()
sys.stderr.flush()
# What the handler has begun in other threads holds nothing up.
os._exit(0)
