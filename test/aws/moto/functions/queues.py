"""Sends the messages of queues to the functions that are mapped to them."""

import json
import threading
import time

from moto.awslambda.exceptions import InvalidParameterValueException, LambdaClientError, UnknownFunctionException
from moto.awslambda.models import LambdaBackend
from moto.sqs.exceptions import QueueDoesNotExist, ReceiptHandleIsInvalid
from moto.sqs.models import sqs_backends
from turns import one_at_a_time

from .invocations import Erased, called_arn, run
from .rights import role_allows


class AlreadyMapped(LambdaClientError):
    code = 409


create_mapping = LambdaBackend.create_event_source_mapping
update_mapping = LambdaBackend.update_event_source_mapping


def create_checked_mapping(self, spec):
    function, source = self.get_function(spec["FunctionName"]), spec["EventSourceArn"]
    arn = called_arn(function, spec["FunctionName"])
    for other in self._event_source_mappings.values():
        if (other.event_source_arn, other.function_arn) == (source, arn):
            raise AlreadyMapped(
                "ResourceConflictException",
                f'An event source mapping with SQS arn (" {source} ") and function (" {function.function_name} ") '
                f"already exists. Please update or delete the existing mapping with UUID {other.uuid}",
            )
    queue = sqs_backends[self.account_id][self.region_name].queues.get(source.split(":")[-1])
    for action in ("ReceiveMessage", "DeleteMessage", "GetQueueAttributes"):
        if queue and not role_allows(function, f"sqs:{action}", source):
            raise InvalidParameterValueException(
                f"The provided execution role does not have permissions to call {action} on SQS"
            )
    if queue and int(queue.visibility_timeout) < function.timeout:
        raise InvalidParameterValueException(
            f"Queue visibility timeout: {queue.visibility_timeout} seconds is less than "
            f"Function timeout: {function.timeout} seconds"
        )
    mapping = create_mapping(self, spec)
    mapping.function_arn = arn
    if queue:
        queue.lambda_event_source_mappings.clear()  # else each sender of a message waits for the function
        threading.Thread(target=serve, args=(self, mapping, queue), daemon=True).start()
    return mapping


def update_with_alias(self, uuid, spec):
    mapping = update_mapping(self, uuid, spec)
    if mapping and "FunctionName" in spec:
        mapping.function_arn = called_arn(self.get_function(spec["FunctionName"]), spec["FunctionName"])
    return mapping


def list_mappings(self, event_source_arn, function_name):
    """Finds the mappings of a function by its name as well as by its ARN, whichever they were made with."""
    wanted = function_name and called_arn(self.get_function(function_name), function_name)
    return [
        each
        for each in self._event_source_mappings.values()
        if event_source_arn in (None, each.event_source_arn) and wanted in (None, each.function_arn)
    ]


def serve(backend, mapping, queue):
    """Goes on until the mapping is deleted."""
    while True:
        queue.wait_for_messages(1)
        time.sleep(0.02)
        with one_at_a_time:
            if backend._event_source_mappings.get(mapping.uuid) is not mapping:
                return
            try:
                if mapping.enabled:
                    deliver(backend, mapping, queue)
            except UnknownFunctionException:
                continue  # its messages wait for it
            except (ReceiptHandleIsInvalid, QueueDoesNotExist):
                continue  # emptied or deleted meanwhile
            except Erased:
                return


def deliver(backend, mapping, queue):
    sqs = sqs_backends[backend.account_id][backend.region_name]
    function = backend.get_function(mapping.function_arn)
    messages = sqs.receive_message(queue.name, min(mapping.batch_size, 10), 0, int(queue.visibility_timeout))
    if not messages:
        return
    records = [
        {
            "messageId": message.id,
            "receiptHandle": message.receipt_handle,
            "body": message.body,
            "attributes": {
                "ApproximateReceiveCount": str(message.approximate_receive_count),
                "SentTimestamp": str(message.sent_timestamp),
                "SenderId": message.sender_id,
                "ApproximateFirstReceiveTimestamp": str(message.approximate_first_receive_timestamp),
            },
            "messageAttributes": {},
            "md5OfBody": message.body_md5,
            "eventSource": "aws:sqs",
            "eventSourceARN": queue.queue_arn,
            "awsRegion": backend.region_name,
        }
        for message in messages
    ]
    payload, has_failed, _log = run(function, {"Records": records}, mapping.function_arn)
    failed = {message.id for message in messages} if has_failed else set()
    reply = json.loads(payload)
    if "ReportBatchItemFailures" in (mapping.function_response_types or []) and isinstance(reply, dict):
        failed |= {failure["itemIdentifier"] for failure in reply.get("batchItemFailures") or []}
    for message in messages:
        if message.id not in failed:
            sqs.delete_message(queue.name, message.receipt_handle)
        elif queue.dead_letter_queue:  # tried again at once, where AWS waits for the message to be visible
            sqs.change_message_visibility(queue.name, message.receipt_handle, 0)


LambdaBackend.create_event_source_mapping = create_checked_mapping
LambdaBackend.update_event_source_mapping = update_with_alias
LambdaBackend.list_event_source_mappings = list_mappings
