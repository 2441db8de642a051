"""Mends mistakes of moto 5.2 in S3 that only it can mend. What it merely lacks is added in ../missing."""

import io
from types import SimpleNamespace

from moto.moto_server.utilities import RegexConverter
from moto.s3 import notifications
from moto.s3.exceptions import NoSuchUpload
from moto.s3.models import FakeBucket, FakeDeleteMarker, FakeGrant, MultipartDict, S3Backend
from moto.s3.responses import S3Response
from moto.s3.utils import user_settable_fields
from werkzeug.datastructures import Headers
from werkzeug.wrappers import Request

# It takes an uploaded file of the type "application/x-www-form-urlencoded" for a form, and stores nothing.
Request.want_form_data_parsed = property(lambda self: self.method == "POST")

# It finds no object with a line break in its name.
make_converter = RegexConverter.__init__
RegexConverter.__init__ = lambda self, url_map, pattern: make_converter(self, url_map, f"(?s:{pattern})")

# It tells the checksum that a request had as if that were the object's.
user_settable_fields.discard("content-md5")

# It fails on an empty list of tags.
read_tags = S3Response._tagging_from_xml
S3Response._tagging_from_xml = lambda self: read_tags(self) if b"<Tag>" in self.body else {}

# It does not tell the tags and the rights of archived objects.
get_key = S3Response._get_key
S3Response._get_key = lambda self, validate_storage_class=True: get_key(
    self, validate_storage_class and not {"acl", "tagging"} & self.querystring.keys()
)

# It wants a right of its own for a look at an object, which S3 does not know.
get_permission = FakeBucket.get_permission
FakeBucket.get_permission = lambda self, action, resource: get_permission(
    self, action.replace("HeadObject", "GetObject"), resource
)

# It lists the buckets in the order of their making.
list_buckets = S3Backend.list_buckets
S3Backend.list_buckets = lambda self, **filters: sorted(
    list_buckets(self, **filters), key=lambda bucket: bucket.name
)

# It lists folders in which everything has been deleted.
list_objects = S3Backend.list_objects
S3Backend.list_objects = lambda self, bucket, *others, **named: list_objects(
    self, SimpleNamespace(keys=without_deleted(bucket.keys)), *others, **named
)


def without_deleted(keys):
    return {name: key for name, key in keys.items() if not isinstance(key, FakeDeleteMarker)}


# Of the rights that one header gives to several, it tells only the first. Of an object made of parts it cannot tell any.
acl_to_dict = S3Response._acl_to_dict
S3Response._acl_to_dict = staticmethod(lambda acl: acl_to_dict(SimpleNamespace(grants=single_grants(acl))))


def single_grants(acl):
    grants = acl.grants if acl else []
    return [FakeGrant([who], [what]) for grant in grants for who in grant.grantees for what in grant.permissions]


def miss_upload(_uploads, upload_id):
    """A part for an upload that is over gets this error: moto fails."""
    raise NoSuchUpload(upload_id)


MultipartDict.__missing__ = miss_upload


def with_versions(method):
    """Calls a method as if the bucket were keeping versions at the moment."""

    def call(self, bucket_name, *others, **named):
        bucket = getattr(self, "backend", self).get_bucket(bucket_name)
        status, bucket.versioning_status = bucket.versioning_status, "Enabled"
        try:
            return method(self, bucket_name, *others, **named)
        finally:
            bucket.versioning_status = status

    return call


def keep_versions(method):
    """Lets a change with versioning suspended replace the version "null" alone: moto drops all others too."""
    with_others = with_versions(method)

    def change(self, bucket_name, key_name, *others, **named):
        bucket = self.get_bucket(bucket_name)
        if bucket.versioning_status != "Suspended":
            return method(self, bucket_name, key_name, *others, **named)
        before = list(bucket.keys.getlist(key_name, []))
        result = with_others(self, bucket_name, key_name, *others, **named)
        after = bucket.keys.getlist(key_name, [])
        if len(after) > len(before):
            after[-1]._version_id = "null"
            bucket.keys.setlist(key_name, [v for v in before if v.version_id != "null"] + after[-1:])
            if isinstance(result, tuple):  # what a deletion answers
                result[1]["version-id"] = "null"
        return result

    return change


def without_version(method):
    """Names no version of an upload that was joined in a bucket without versions."""

    def call(self, request, body, bucket_name, *others):
        status, headers, text = method(self, request, body, bucket_name, *others)
        if not self.backend.get_bucket(bucket_name).versioning_status:
            headers.pop("x-amz-version-id", None)
        return status, headers, text

    return call


S3Response._key_response_post = without_version(S3Response._key_response_post)
# It refuses to look for any version, "null" too, where the bucket keeps none at the moment.
S3Response.head_object = with_versions(S3Response.head_object)
S3Backend.put_object = keep_versions(S3Backend.put_object)
S3Backend.delete_object = keep_versions(S3Backend.delete_object)


head_object = S3Response.head_object


def mark_checksum(self, bucket_name, query, key_name, headers):
    """Tells of a checksum that it was made of those of the parts: moto does so for GET alone."""
    status, answered, text = head_object(self, bucket_name, query, key_name, headers)
    version = query.get("versionId", [None])[0]
    key = status == 200 and self.backend.get_object(bucket_name, key_name, version_id=version)
    if key and key.checksum_type == "COMPOSITE":
        name = f"x-amz-checksum-{key.checksum_algorithm.lower()}"
        if name in answered:
            answered[name] += f"-{key.checksum_parts}"
    return status, answered, text


S3Response.head_object = mark_checksum


copy_object = S3Backend.copy_object


def copy_version(self, key, bucket_name, *others, **named):
    """Copies an old version over its object with versioning suspended too, which moto refuses."""
    if named.get("provided_version_id") and self.get_bucket(bucket_name).versioning_status == "Suspended":
        named["encryption"] = named.get("encryption") or "AES256"  # as S3 does by itself
    return copy_object(self, key, bucket_name, *others, **named)


S3Backend.copy_object = copy_version


put_key = S3Response._key_response_put


def copy_with_lock(self, *others):
    """Copies an object under Object Lock without a checksum of content that is not sent, which moto wants."""
    if "x-amz-copy-source" in self.headers:
        self.headers = Headers(self.headers)
        self.headers["Content-Md5"] = "none"
    return put_key(self, *others)


S3Response._key_response_put = copy_with_lock


set_delete_marker = S3Backend._set_delete_marker


def tell_of_delete_marker(self, bucket_name, key_name):
    """Sends the event that an object has been deleted from a bucket with versions, as it does for those without."""
    marker = set_delete_marker(self, bucket_name, key_name)
    event = notifications.S3NotificationEvent.OBJECT_REMOVED_DELETE_MARKER_CREATED_EVENT
    key = SimpleNamespace(name=key_name, etag="", size=0)
    notifications.send_event(self.account_id, event, self.get_bucket(bucket_name), key)
    return marker


S3Backend._set_delete_marker = tell_of_delete_marker


restore_object = S3Backend.restore_object


def begin_restore(self, bucket_name, key_name, *others):
    """A restore is in progress from its start: with moto only after somebody has looked at it several times."""
    was_restored = restore_object(self, bucket_name, key_name, *others)
    if not was_restored:
        key = self.get_object(bucket_name, key_name)
        key.status = "IN_PROGRESS"
        _ = key.status  # looked at: it is over at once, unless a test holds restores
    return was_restored


S3Backend.restore_object = begin_restore


put_object_lock = S3Backend.put_object_lock_configuration


def change_object_lock(self, bucket_name, *others):
    """Changes the Object Lock settings of a bucket that holds objects too, which moto refuses."""
    keys = self.get_bucket(bucket_name).keys
    keys.item_size = lambda: 0  # that is how it looks whether there are any
    try:
        put_object_lock(self, bucket_name, *others)
    finally:
        keys.__dict__.pop("item_size", None)


S3Backend.put_object_lock_configuration = change_object_lock


def join_chunks(_self, body):
    """Puts a streamed body together. It needs seconds for one of 64 MB, as it copies all for each chunk."""
    rest = io.BytesIO(body) if isinstance(body, bytes) else body
    chunks = []
    # The size of a chunk stands before it, and a line break behind it.
    while size := int(rest.readline().strip() or b"0", 16):
        chunks.append(rest.read(size))
        rest.readline()
    return b"".join(chunks)


S3Response._handle_encoded_body = join_chunks
