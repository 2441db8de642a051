"""Lets moto name the version that Object Lock has kept from being deleted, as S3 does."""

from moto.s3.models import S3Backend
from moto.s3.responses import S3Response


class KeptKey(str):
    """The key of a version that could not be deleted."""

    version_id = None


delete_objects = S3Backend.delete_objects


def delete_one_by_one(self, bucket_name, objects, *others):
    deleted, kept = [], []
    for wanted in objects:
        gone, refused = delete_objects(self, bucket_name, [wanted], *others)
        deleted += gone
        for name in refused:
            key = KeptKey(name)
            key.version_id = wanted.get("VersionId")
            kept.append(key)
    return deleted, kept


S3Backend.delete_objects = delete_one_by_one

serialize = S3Response.serialized


def serialize_deletion(self, answer):
    errors = answer.result.get("Errors", []) if isinstance(answer.result, dict) else []
    for error in errors:
        if isinstance(error["Key"], KeptKey):
            error["VersionId"] = error["Key"].version_id
    return serialize(self, answer)


S3Response.serialized = serialize_deletion
