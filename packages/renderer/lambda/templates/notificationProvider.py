import hashlib
import json
import time
import urllib.parse
import urllib.request

import boto3
from botocore.exceptions import ClientError

# What S3 answers besides these is no part of the configuration.
PARTS = (
    "LambdaFunctionConfigurations",
    "QueueConfigurations",
    "TopicConfigurations",
    "EventBridgeConfiguration",
)
s3 = boto3.client("s3")


def handler(event, context):
    """Adds, changes or removes the one notification that this stack owns, and keeps all others."""
    own_id = event.get("PhysicalResourceId") or own_id_of(event["StackId"] + event["LogicalResourceId"])
    status, reason = "SUCCESS", "Notification configured"
    try:
        configure(event, own_id)
    except Exception as error:
        status, reason = "FAILED", str(error)
    respond(event, own_id, status, reason)


def own_id_of(name):
    return "corvane-" + hashlib.sha256(name.encode()).hexdigest()[:32]


def configure(event, own_id):
    wanted = event["ResourceProperties"]
    bucket = wanted["BucketName"]
    is_deletion = event["RequestType"] == "Delete"
    try:
        found = read(bucket)
    except s3.exceptions.NoSuchBucket:
        if is_deletion:
            return
        raise

    rules = found.get("LambdaFunctionConfigurations", [])
    others = [rule for rule in rules if rule.get("Id") != own_id]
    has_own = len(others) < len(rules)
    # When an update has failed, it is taken back by another one: the way to the bucket with the own rule is free.
    is_moved = event["RequestType"] == "Update" and event["OldResourceProperties"]["BucketName"] != bucket
    if is_moved and not has_own:
        raise ValueError("BucketName changes require a new reviewed stack")
    if is_deletion and not has_own:
        return

    own = [] if is_deletion else [own_rule(own_id, wanted)]
    configuration = {part: found[part] for part in PARTS if part in found}
    # Another trigger, whose function is gone by now, must not hold up this one.
    s3.put_bucket_notification_configuration(
        Bucket=bucket,
        NotificationConfiguration={**configuration, "LambdaFunctionConfigurations": others + own},
        SkipDestinationValidation=True,
    )


def read(bucket):
    """Waits for the rights of a new or changed role, which take some seconds to arrive."""
    for _ in range(10):
        try:
            return s3.get_bucket_notification_configuration(Bucket=bucket)
        except ClientError as error:
            if error.response["Error"]["Code"] != "AccessDenied":
                raise
            time.sleep(3)
    return s3.get_bucket_notification_configuration(Bucket=bucket)


def own_rule(own_id, wanted):
    rule = {"Id": own_id, "LambdaFunctionArn": wanted["FunctionArn"], "Events": wanted["Events"]}
    filters = [
        {"Name": name.lower(), "Value": filter_value(wanted[name])}
        for name in ("Prefix", "Suffix")
        if wanted.get(name)
    ]
    return {**rule, "Filter": {"Key": {"FilterRules": filters}}} if filters else rule


def filter_value(text):
    """S3 compares with encoded keys, such as "my+photos/"."""
    return urllib.parse.quote_plus(text, safe="/!*'()")


def respond(event, own_id, status, reason):
    answer = {
        "Status": status,
        "Reason": reason,
        "PhysicalResourceId": own_id,
        "StackId": event["StackId"],
        "RequestId": event["RequestId"],
        "LogicalResourceId": event["LogicalResourceId"],
        "Data": {},
    }
    body = json.dumps(answer).encode()
    headers = {"content-type": "", "content-length": str(len(body))}
    request = urllib.request.Request(event["ResponseURL"], data=body, headers=headers, method="PUT")
    urllib.request.urlopen(request).close()
