"""Runs functions when they are called, with their rights, their log, and what follows from a failure."""

import base64
import json
import os
import threading
import time
from urllib.parse import unquote
from uuid import uuid4

from .environment import Environment
from moto.awslambda.models import LambdaBackend, LambdaFunction
from moto.awslambda.responses import LambdaResponse
from moto.core.utils import unix_time_millis
from moto.sns.models import sns_backends
from moto.sqs.models import sqs_backends
from .rights import assume_role, role_allows
from turns import one_at_a_time, others_first

# Those that wait for their next event, and all that were started.
idle, started = {}, set()


class Erased(Exception):
    """All data was erased while the function ran."""


def run(function, event, arn):
    """Runs a function in one's own turn, which others get meanwhile. Answers with its payload, whether it has failed, and its log."""
    environment = take_environment(function)
    request, seconds = str(uuid4()), function.timeout
    context = {
        "awsRequestId": request,
        "functionName": function.function_name,
        "functionVersion": str(function.version),
        "invokedFunctionArn": arn,
        "memoryLimitInMB": str(function.memory_size),
        "logGroupName": function.logs_group_name,
        "logStreamName": environment.stream,
    }
    with others_first():
        begun = time.monotonic()
        reply, printed = environment.run(event, context, seconds)
        spent = (time.monotonic() - begun) * 1000
    if environment not in started:
        raise Erased
    if environment.process.returncode is None:
        idle.setdefault(function.function_arn, []).append(environment)
    else:
        started.discard(environment)
    log = (
        f"START RequestId: {request} Version: {function.version}\n{printed}END RequestId: {request}\n"
        f"REPORT RequestId: {request}\tDuration: {spent:.2f} ms\tBilled Duration: {int(spent) + 1} ms\t"
        f"Memory Size: {function.memory_size} MB\tMax Memory Used: 64 MB\t\n"
    )
    keep_log(function, environment.stream, log)
    has_failed = "error" in reply
    return json.dumps(reply["error"] if has_failed else reply["result"]), has_failed, log


def take_environment(function):
    waiting = idle.get(function.function_arn, [])
    while waiting:
        environment = waiting.pop()
        if environment.revision == function.revision_id and environment.process.poll() is None:
            return environment
        started.discard(environment)
        environment.end()
    variables = {
        **function.environment_vars,
        **assume_role(function),
        "_HANDLER": function.handler,
        "AWS_ENDPOINT_URL": f"http://127.0.0.1:{os.environ['MOTO_PORT']}",
        "AWS_EXECUTION_ENV": f"AWS_Lambda_{function.run_time}",
        "AWS_LAMBDA_FUNCTION_MEMORY_SIZE": str(function.memory_size),
        "AWS_LAMBDA_FUNCTION_NAME": function.function_name,
        "AWS_LAMBDA_FUNCTION_VERSION": str(function.version),
        "AWS_REGION": function.region,
        "AWS_DEFAULT_REGION": function.region,
    }
    layers = [layer["Arn"] for layer in function.layers]
    environment = Environment(function.code_bytes, function.run_time, variables, layers)
    environment.revision = function.revision_id
    started.add(environment)
    return environment


def end_all():
    for environment in [*started]:
        started.discard(environment)
        environment.end()
    idle.clear()


def keep_log(function, stream, text):
    group = function.logs_group_name
    where = f"{function.function_arn.replace(':lambda:', ':logs:').split(':function:')[0]}:log-group:{group}:*"
    if not role_allows(function, "logs:PutLogEvents", where):
        return
    function.logs_backend.ensure_log_group(group)
    if stream not in function.logs_backend.groups[group].streams:
        function.logs_backend.create_log_stream(group, stream)
    lines = [{"timestamp": unix_time_millis(), "message": line} for line in text.splitlines(keepends=True)]
    function.logs_backend.put_log_events(group, stream, lines)


def run_later(function, event, arn):
    """Runs a function for an event that nobody waits for. It is tried again after a failure, which AWS does a minute later."""

    def work():
        with one_at_a_time:
            found = function.event_settings.get([*arn.split(":"), "$LATEST"][7])
            settings = found.config if found else {}
            attempts = 1 + settings.get("MaximumRetryAttempts", 2)
            try:
                for _ in range(attempts):
                    payload, has_failed, _log = run(function, event, arn)
                    if not has_failed:
                        break
            except Erased:
                return
            name, condition = ("OnFailure", "RetriesExhausted") if has_failed else ("OnSuccess", "Success")
            target = settings.get("DestinationConfig", {}).get(name, {}).get("Destination")
            if target:
                context = {"functionArn": arn, "condition": condition, "approximateInvokeCount": attempts}
                record = {"version": "1.0", "requestContext": context, "requestPayload": event}
                tell(function, target, json.dumps({**record, "responsePayload": json.loads(payload)}))

    threading.Thread(target=work, daemon=True).start()


def tell(function, target, message):
    """Sends a message to a queue or a topic, if the function's role may."""
    service, region, name = target.split(":")[2], target.split(":")[3], target.split(":")[5]
    action = {"sqs": "sqs:SendMessage", "sns": "sns:Publish"}.get(service)
    if not action or not role_allows(function, action, target):
        return
    if service == "sqs":
        sqs_backends[function.account_id][region].send_message(name, message)
    else:
        sns_backends[function.account_id][region].publish(message, arn=target)


def invoke(self):
    """Answers a call at once, or after the function has run, as it was asked to."""
    name, qualifier = unquote(self.path.rsplit("/", 2)[-2]), self._get_param("Qualifier")
    function = self.backend.get_function(name, qualifier)
    event = json.loads(self.body or "{}")
    kind = self.headers.get("X-Amz-Invocation-Type", "RequestResponse")
    arn = called_arn(function, name if name.startswith("arn:") else qualifier)
    headers = {"content-type": "application/json", "X-Amz-Executed-Version": str(function.version)}
    if kind == "DryRun":
        return 204, {**headers, "status": 204}, ""
    if kind == "Event":
        run_later(function, event, arn)
        return 202, {**headers, "status": 202}, ""
    payload, has_failed, log = run(function, event, arn)
    if self.headers.get("X-Amz-Log-Type") == "Tail":
        headers["x-amz-log-result"] = base64.b64encode(log.encode()[-4096:]).decode()
    if has_failed:
        headers["x-amz-function-error"] = "Unhandled"
    return 200, headers, payload


def called_arn(function, called):
    """The ARN by which a function was called: with the alias, if it was by that."""
    if called and called.startswith("arn:"):
        return called
    return ":".join([*function.function_arn.split(":")[:7], *([called] if called else [])])


LambdaResponse.invoke = invoke
# This is how moto itself calls functions for an event.
LambdaFunction.invoke = lambda self, body, *_: run_later(self, json.loads(body), self.function_arn)

reset = LambdaBackend.reset


def reset_functions(self):
    end_all()
    reset(self)


LambdaBackend.reset = reset_functions
