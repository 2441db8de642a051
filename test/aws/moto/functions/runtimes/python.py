"""Runs a function of the local AWS as Lambda's Python does: each line of the input is an event."""

import importlib
import json
import logging
import os
import sys
import time
import traceback
from types import SimpleNamespace

mark, *folders = sys.argv[1:]
sys.path[:1] = [os.environ["LAMBDA_TASK_ROOT"], *folders]
logging.basicConfig(stream=sys.stdout, format="[%(levelname)s]\t%(asctime)s\t%(message)s")


def answer(reply):
    """The answers go out the same way as the log, so that each comes behind all that was printed for it."""
    sys.stdout.write(f"\n{mark}{json.dumps(reply)}\n")
    sys.stdout.flush()


def describe(error):
    trace = traceback.format_list(traceback.extract_tb(error.__traceback__))
    return {"errorMessage": str(error), "errorType": type(error).__name__, "stackTrace": trace}


def load_handler():
    module, name = os.environ["_HANDLER"].rsplit(".", 1)
    return getattr(importlib.import_module(module.replace("/", ".")), name)


broken = handler = None
try:
    handler = load_handler()
except Exception as error:
    broken = describe(error)
    broken["errorType"] = f"Runtime.{'ImportModuleError' if isinstance(error, ImportError) else 'HandlerNotFound'}"
answer({})
for line in sys.stdin:
    asked = json.loads(line)
    context = SimpleNamespace(
        aws_request_id=asked["context"]["awsRequestId"],
        function_name=asked["context"]["functionName"],
        function_version=asked["context"]["functionVersion"],
        invoked_function_arn=asked["context"]["invokedFunctionArn"],
        memory_limit_in_mb=asked["context"]["memoryLimitInMB"],
        log_group_name=asked["context"]["logGroupName"],
        log_stream_name=asked["context"]["logStreamName"],
        get_remaining_time_in_millis=lambda: int(asked["deadline"] - time.time() * 1000),
    )
    try:
        answer({"error": broken} if broken else {"result": handler(asked["event"], context)})
    except Exception as error:
        print(f"[ERROR] {type(error).__name__}: {error}\n{traceback.format_exc()}")
        answer({"error": describe(error)})
