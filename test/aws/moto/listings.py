"""Lets moto list versions, uploads and distributions as AWS does."""

import re
from datetime import datetime, timezone
from urllib.parse import quote_plus

from moto.cloudfront.responses import CloudFrontResponse
from moto.core.responses import ActionResult
from moto.s3.models import FakeKey, FakeMultipart, S3Backend
from moto.s3.responses import S3Response


def list_versions(
    self, bucket_name, delimiter=None, key_marker=None, max_keys=1000, prefix="", version_id_marker=None
):
    """Lists versions by the order in which they were written, and goes on behind the markers: moto sorts by time alone."""
    page, folders, last = [], [], (None, None)
    for version in versions_behind(self.get_bucket(bucket_name).keys, key_marker, version_id_marker):
        name = version.name
        cut = name.find(delimiter, len(prefix)) if delimiter else -1
        folder = name[: cut + len(delimiter)] if cut >= 0 else None
        if not name.startswith(prefix) or (folder and folder in [key_marker, *folders]):
            continue
        if len(page) + len(folders) >= max_keys:
            break
        (folders if folder else page).append(folder or version)
        last = (folder, None) if folder else (name, version.version_id)
    else:
        last = (None, None)
    self.listed = ["Version" if isinstance(each, FakeKey) else "DeleteMarker" for each in page]
    of_kind = lambda wanted: [each for each, kind in zip(page, self.listed) if kind == wanted]
    return of_kind("Version"), folders, of_kind("DeleteMarker"), *last


def versions_behind(keys, key_marker, version_id_marker):
    for name, history in sorted(keys.iterlists(), key=lambda entry: entry[0]):
        if name < (key_marker or ""):
            continue
        newest_first = history[::-1]
        for version in newest_first:
            version.is_latest = version is newest_first[0]
        if name == key_marker:
            ids = [version.version_id for version in newest_first]
            newest_first = newest_first[ids.index(version_id_marker) + 1 :] if version_id_marker in ids else []
        yield from newest_first


def interleave(text, kinds):
    """Puts versions and delete markers into one row, as S3 does: moto tells all delete markers behind all versions."""
    elements = re.compile(r"<(Version|DeleteMarker)>.*?</\1>", re.DOTALL)
    found = {"Version": [], "DeleteMarker": []}
    for element in elements.finditer(text):
        found[element[1]].append(element[0])
    row = iter([found[kind].pop(0) for kind in kinds])
    return elements.sub(lambda _: next(row), text)


S3Backend.list_object_versions = list_versions
serialize = S3Response.serialized


def serialize_listing(self, answer):
    """Encodes the names in lists of versions and uploads when asked to, and lists uploads in pages: moto does neither."""
    listing, query = answer.result, {name: values[0] for name, values in self.querystring.items()}
    if isinstance(listing, dict) and "MaxUploads" in listing:
        tell_of_uploads(listing, self.backend.list_multipart_uploads(self.bucket_name))
        list_page_of_uploads(listing, query)
    if isinstance(listing, dict) and "KeyMarker" in listing and query.get("encoding-type") == "url":
        listing["EncodingType"] = "url"
        encode_names(listing, "Prefix", "Delimiter", "KeyMarker", "NextKeyMarker")
        for name in ("Versions", "DeleteMarkers", "Uploads", "CommonPrefixes"):
            for entry in listing.get(name, []):
                encode_names(entry, "Key", "Prefix")
    status, headers, text = serialize(self, answer)
    if isinstance(listing, dict) and "DeleteMarkers" in listing:
        text = interleave(text, self.backend.listed)
    return status, headers, text


def encode_names(record, *members):
    record.update({each: quote_plus(record[each], safe="/") for each in members if record.get(each)})


def tell_of_uploads(listing, uploads):
    """Tells when each was begun, and for which storage class: with moto all are in S3 Standard, from 2010."""
    for each in listing["Uploads"]:
        upload = uploads[each["UploadId"]]
        each.update(StorageClass=upload.storage or "STANDARD", Initiated=upload.metadata.get(BEGUN) or upload.begun)


def note_time(self, *others, **named):
    make_upload(self, *others, **named)
    self.begun = datetime.now(timezone.utc).strftime("%Y-%m-%dT%H:%M:%S.000Z")


# The metadata by which a test says that it began an upload long ago.
BEGUN = "x-amz-meta-test-begun"
make_upload = FakeMultipart.__init__
FakeMultipart.__init__ = note_time


def list_page_of_uploads(listing, query):
    place = lambda upload: (upload["Key"], upload["UploadId"])
    before = (query.get("key-marker", ""), query.get("upload-id-marker", "~"))
    rest = sorted((upload for upload in listing["Uploads"] if place(upload) > before), key=place)
    size = int(query.get("max-uploads", 1000))
    listing.update(Uploads=rest[:size], MaxUploads=size, IsTruncated=len(rest) > size)
    if len(rest) > size:
        listing["NextKeyMarker"], listing["NextUploadIdMarker"] = place(rest[size - 1])


S3Response.serialized = serialize_listing


def list_distributions(self):
    """Lists distributions in pages, each with what it is made of: moto does neither."""
    size, after = int(self._get_param("MaxItems", 100)), self._get_param("Marker", "")
    rest = sorted((each for each in self.backend.list_distributions() if each.id > after), key=lambda each: each.id)
    summaries = [
        {**vars(each.distribution_config), "Id": each.id, "DomainName": each.domain_name, "Status": each.status}
        for each in rest[:size]
    ]
    listing = {"Items": summaries, "Quantity": len(summaries), "MaxItems": size, "IsTruncated": len(rest) > size}
    if len(rest) > size:
        listing["NextMarker"] = summaries[-1]["Id"]
    return ActionResult({"DistributionList": listing})


CloudFrontResponse.list_distributions = list_distributions
