"""Lets what happens in a bucket start functions, as far as they may be started: moto has no way for most of it."""

import json
import re
import sys
from urllib.parse import quote, quote_plus, unquote_plus
from uuid import uuid4

from moto.core.utils import iso_8601_datetime_without_milliseconds, unix_time, utcfromtimestamp
from moto.events.models import Rule, events_backends
from moto.s3 import notifications
from moto.s3.exceptions import S3ClientError
from moto.s3.models import Notification, NotificationConfiguration
from moto.s3.responses import S3Response


def find_function(arn):
    """The function of an ARN, if there is one. It loads what runs functions only when there may be some."""
    from moto.awslambda.models import lambda_backends

    _, _, _, region, account, *_ = arn.split(":")
    try:
        return lambda_backends[account][region].get_function(arn)
    except Exception:
        return None


def start(arn, event, service, source):
    from functions.invocations import run_later
    from functions.rights import may_be_called

    function = find_function(arn)
    if function and may_be_called(function, service, source):
        run_later(function, event, arn)


# Keys in events keep their "/": moto encodes it too.
get_event = notifications._get_s3_event


def get_readable_event(event_name, bucket, key, notification_id):
    event = get_event(event_name, bucket, key, notification_id)
    place = event["Records"][0]["s3"]["object"]
    place["key"] = quote_plus(key.name, safe="/")
    if getattr(key, "version_id", None) and bucket.versioning_status:
        place["versionId"] = key.version_id
    return event


notifications._get_s3_event = get_readable_event
notifications._invoke_awslambda = lambda _account, event, arn, _region: start(
    arn, event, "s3.amazonaws.com", event["Records"][0]["s3"]["bucket"]["arn"]
)


def rules_of(notification):
    """The key filter of a notification, by "prefix" and "suffix": S3 takes the names however they are written."""
    found = notification.filters.get("S3Key", {}).get("FilterRule", [])
    return {rule["Name"].lower(): rule["Value"] for rule in found}


def key_matches(self, key_name):
    """Compares the key as it stands in events: a blank is "+", and special characters are percent-encoded."""
    rules = rules_of(self)
    readable = {name: unquote_plus(value) for name, value in rules.items() if quote(value, safe="/+%*") == value}
    return (
        readable.keys() == rules.keys()
        and key_name.startswith(readable.get("prefix", ""))
        and key_name.endswith(readable.get("suffix", ""))
    )


Notification._key_matches = key_matches


def overlap(one, other):
    """Whether an event could concern both of two notifications, which S3 does not allow."""
    names = lambda each: [name.removesuffix("*") for name in each.events]
    share_event = any(a.startswith(b) or b.startswith(a) for a in names(one) for b in names(other))
    (a, b), (c, d) = (
        [rules_of(each).get(name, "") for each in (one, other)] for name in ("prefix", "suffix")
    )
    return share_event and (a.startswith(b) or b.startswith(a)) and (c.endswith(d) or d.endswith(c))


read_notifications = S3Response._notification_config_from_body


def refuse_notifications(self):
    """Takes the names of filters as S3 tells them, and refuses what S3 refuses."""
    to_lower = lambda name: name[0].lower()
    self.body = re.sub(r"(?<=<Name>)\w+(?=</Name>)", to_lower, as_text(self.body))
    settings = read_notifications(self)
    wanted = NotificationConfiguration(
        topic=settings.get("TopicConfiguration"),
        queue=settings.get("QueueConfiguration"),
        cloud_function=settings.get("CloudFunctionConfiguration"),
    )
    every = [*wanted.cloud_function, *wanted.queue, *wanted.topic]
    if any(overlap(one, other) for place, one in enumerate(every) for other in every[:place]):
        raise S3ClientError(
            "InvalidArgument",
            "Configuration is ambiguously defined. Cannot have overlapping suffixes in two rules "
            "if the prefixes are overlapping for the same event type.",
        )
    bucket = self.backend.get_bucket(self.bucket_name)
    is_checked = self.headers.get("x-amz-skip-destination-validation") != "true"
    if is_checked and not all(is_callable(each.arn, bucket.arn) for each in wanted.cloud_function):
        raise S3ClientError("InvalidArgument", "Unable to validate the following destination configurations")
    return settings


def as_text(body):
    return body.decode() if isinstance(body, bytes) else body


def is_callable(arn, bucket_arn):
    from functions.rights import may_be_called

    function = find_function(arn)
    return function is not None and may_be_called(function, "s3.amazonaws.com", bucket_arn)


S3Response._notification_config_from_body = refuse_notifications


# What EventBridge says of the request that led to an event.
reasons = {
    "ObjectCreated:Put": "PutObject",
    "ObjectCreated:Post": "POST Object",
    "ObjectCreated:Copy": "CopyObject",
    "ObjectCreated:CompleteMultipartUpload": "CompleteMultipartUpload",
    "ObjectRemoved:Delete": "DeleteObject",
    "ObjectRemoved:DeleteMarkerCreated": "DeleteObject",
}


def send_to_event_bridge(account_id, bucket, event_name, key):
    """Tells EventBridge of an event in its own words, and all rules of it: moto stops at the first that fails."""
    place = {"key": key.name, "size": key.size, "etag": key.etag.strip('"'), "sequencer": "617f08299329d189"}
    if bucket.versioning_status:
        place["version-id"] = getattr(key, "version_id", None)
    event = {
        "version": "0",
        "id": str(uuid4()),
        "detail-type": notifications._detail_type(event_name),
        "source": "aws.s3",
        "account": account_id,
        "time": unix_time(),
        "region": bucket.region_name,
        "resources": [bucket.arn],
        "detail": {
            "version": "0",
            "bucket": {"name": bucket.name},
            "object": place,
            "request-id": "N4N7GDK58NMKJ12R",
            "requester": account_id,
            "source-ip-address": "1.2.3.4",
            "reason": reasons.get(event_name[3:], event_name[3:]),
        },
    }
    for rule in events_backends[account_id][bucket.region_name].event_buses["default"].rules.values():
        try:
            rule.send_to_targets(event, transform_input=False)
        except Exception as error:
            print(f"A rule could not be followed: {error}", file=sys.stderr)


notifications._send_event_bridge_message = send_to_event_bridge


send_to_targets = Rule.send_to_targets


def send_to_all_targets(self, original_event, transform_input=True):
    """Starts the functions among a rule's targets too: moto gives up at the first one."""
    if self.state != "ENABLED" or not self.event_pattern.matches_event(original_event):
        return
    targets = self.targets
    functions = [target for target in targets if ":lambda:" in target["Arn"]]
    time = original_event["time"]
    if not isinstance(time, str):
        time = iso_8601_datetime_without_milliseconds(utcfromtimestamp(float(time)))
    for target in functions:
        event = json.loads(target["Input"]) if target.get("Input") else {**original_event, "time": time}
        start(target["Arn"], event, "events.amazonaws.com", self.arn)
    self.targets = [target for target in targets if target not in functions]
    try:
        send_to_targets(self, original_event, transform_input)
    finally:
        self.targets = targets


Rule.send_to_targets = send_to_all_targets
