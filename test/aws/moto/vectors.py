"""Gives moto's S3 Vectors what it lacks: AWS's limits, its pages and segments, tags, and queries."""

import json
import math
import re
import struct
from urllib.parse import unquote
from zlib import crc32

from boto3.session import Session
from moto.s3vectors import urls
from moto.s3vectors.exceptions import ValidationError
from moto.s3vectors.models import S3VectorsBackend, Vector, s3vectors_backends
from moto.s3vectors.responses import S3VectorsResponse

urls.url_paths["{0}/QueryVectors$"] = S3VectorsResponse.dispatch
urls.url_paths["{0}/tags/(?P<arn>.+)$"] = S3VectorsResponse.dispatch

# It has the buckets of all Regions in one place.
s3vectors_backends._additional_regions = Session().get_available_regions("s3")
S3VectorsResponse.s3vectors_backend = property(lambda self: s3vectors_backends[self.current_account][self.region])

MIB = 1024 * 1024


def check(holds, message):
    if not holds:
        raise ValidationError(message)


def size_of(metadata):
    return len(json.dumps(metadata, ensure_ascii=False, separators=(",", ":")).encode())


def unfilterable(index):
    return getattr(index, "metadata_configuration", None) or {"nonFilterableMetadataKeys": []}


def check_vector(index, vector):
    """Refuses what an index does not take."""
    key, metadata = vector["key"], vector.get("metadata") or {}
    told = f"Invalid record for key '{key}': "
    check(0 < len(key) <= 1024, "A key must have between 1 and 1024 characters")
    values = vector["data"]["float32"]
    check(len(values) == index.dimension, f"{told}vector must have length {index.dimension}, but has length {len(values)}")
    try:
        values = struct.unpack(f"{len(values)}f", struct.pack(f"{len(values)}f", *values))
    except (struct.error, OverflowError):
        raise ValidationError(f"{told}vector must hold float32 numbers") from None
    check(all(map(math.isfinite, values)), f"{told}vector must not hold NaN or Infinity")
    check(index.distance_metric != "cosine" or any(values), f"{told}a zero vector has no cosine distance")
    fixed = unfilterable(index)["nonFilterableMetadataKeys"]
    filterable = {name: value for name, value in metadata.items() if name not in fixed}
    check(size_of(filterable) <= 2048, f"{told}Filterable metadata must have at most 2048 bytes")
    check(size_of(metadata) <= 40960, f"{told}Metadata must have at most 40960 bytes")


def put(index, vectors):
    """Stores all of them or, when one is wrong, none."""
    for vector in vectors:
        check_vector(index, vector)
    for vector in vectors:
        index.vectors[vector["key"]] = Vector.from_dict(vector)
    index.orders = {}


def segment(index, count, number):
    """The keys of one of several parts of an index that can be listed side by side."""
    orders = index.__dict__.setdefault("orders", {})
    if count not in orders:
        orders[count] = [[] for _ in range(count)]
        for key in index.vectors:
            orders[count][crc32(key.encode()) % count].append(key)
    return orders[count][number]


def distance(metric, some, others):
    if metric == "euclidean":
        return math.dist(some, others)
    alike = sum(map(lambda a, b: a * b, some, others)) / (math.hypot(*some) * math.hypot(*others))
    return round(1 - alike, 9)


operators = {
    "$eq": lambda value, wanted: wanted in value if isinstance(value, list) else value == wanted,
    "$ne": lambda value, wanted: value != wanted,
    "$gt": lambda value, wanted: value is not None and value > wanted,
    "$gte": lambda value, wanted: value is not None and value >= wanted,
    "$lt": lambda value, wanted: value is not None and value < wanted,
    "$lte": lambda value, wanted: value is not None and value <= wanted,
    "$in": lambda value, wanted: value in wanted,
    "$nin": lambda value, wanted: value not in wanted,
    "$exists": lambda value, wanted: (value is not None) == wanted,
}


def fits(metadata, wanted, fixed):
    for name, condition in wanted.items():
        if name in ("$and", "$or"):
            found = [fits(metadata, each, fixed) for each in condition]
            if not (all(found) if name == "$and" else any(found)):
                return False
            continue
        check(name not in fixed, f"Invalid use of non-filterable metadata in filter: {name}")
        conditions = condition if isinstance(condition, dict) else {"$eq": condition}
        if not all(operators[each](metadata.get(name), other) for each, other in conditions.items()):
            return False
    return True


def query(index, vector, top, wanted):
    """The nearest vectors, each with its distance."""
    check(len(vector) == index.dimension, f"Query vector must have length {index.dimension}, but has length {len(vector)}")
    fixed = unfilterable(index)["nonFilterableMetadataKeys"]
    found = [
        (distance(index.distance_metric, vector, each.data["float32"]), each)
        for each in index.vectors.values()
        if fits(each.metadata or {}, wanted, fixed)
    ]
    return sorted(found, key=lambda pair: pair[0])[:top]


def asks_index(method):
    """Answers what is asked of an index. The long bodies of vectors are read once, and not walked by the model of the service."""

    def answer(self):
        asked = json.loads(self.body)
        address = [asked.get(name) for name in ("vectorBucketName", "indexName", "indexArn")]
        return json.dumps(method(self.s3vectors_backend.get_index(*address), asked, len(self.body)))

    return answer


def put_vectors(index, asked, size):
    check(size <= 20 * MIB, "Request payload must have at most 20971520 bytes")
    check(0 < len(asked["vectors"]) <= 500, "Member must have length between 1 and 500, inclusive")
    put(index, asked["vectors"])
    return {}


def delete_vectors(index, asked, _size):
    check(0 < len(asked["keys"]) <= 500, "Member must have length between 1 and 500, inclusive")
    for key in asked["keys"]:
        index.vectors.pop(key, None)
    index.orders = {}
    return {}


def told(index, key, asked):
    return index.vectors[key].to_dict(asked.get("returnData", False), asked.get("returnMetadata", False))


def get_vectors(index, asked, _size):
    check(0 < len(asked["keys"]) <= 100, "Member must have length between 1 and 100, inclusive")
    return {"vectors": [told(index, key, asked) for key in asked["keys"] if key in index.vectors]}


def list_vectors(index, asked, _size):
    keys = segment(index, asked.get("segmentCount", 1), asked.get("segmentIndex", 0))
    start = int(asked.get("nextToken", 0))
    page, size = [], 0
    for key in keys[start : start + asked.get("maxResults", 500)]:
        page.append(told(index, key, asked))
        size += size_of(page[-1])
        if size >= MIB:
            break
    end = start + len(page)
    return {"vectors": page, **({"nextToken": str(end)} if end < len(keys) else {})}


def query_vectors(index, asked, _size):
    vector = asked["queryVector"]["float32"]
    found = query(index, vector, asked["topK"], asked.get("filter") or {})
    return {
        "distanceMetric": index.distance_metric,
        "vectors": [
            {
                **each.to_dict(False, asked.get("returnMetadata", False)),
                **({"distance": far} if asked.get("returnDistance") else {}),
            }
            for far, each in found
        ],
    }


for method in (put_vectors, delete_vectors, get_vectors, list_vectors, query_vectors):
    setattr(S3VectorsResponse, method.__name__, asks_index(method))


create_index = S3VectorsResponse.create_index


def create_whole_index(self):
    """Remembers which metadata cannot be filtered by, and refuses what AWS does not take."""
    asked = json.loads(self.body)
    name, configuration = asked["indexName"], asked.get("metadataConfiguration")
    check(re.fullmatch(r"[a-z0-9][a-z0-9.-]{1,61}[a-z0-9]", name), "Invalid index name")
    if configuration:
        check(0 < len(configuration["nonFilterableMetadataKeys"]) <= 10, "Member must have length between 1 and 10, inclusive")
    bucket = self.s3vectors_backend.get_vector_bucket(asked.get("vectorBucketName"), asked.get("vectorBucketArn"))
    if any(index.index_name == name for index in bucket.indexes.values()):
        raise IndexAlreadyExists
    result = create_index(self)
    index = self.s3vectors_backend.get_index(bucket.vector_bucket_name, name, None)
    index.metadata_configuration = configuration
    return result


class IndexAlreadyExists(ValidationError):
    code = "ConflictException"

    def __init__(self):
        super().__init__("An index with the specified name already exists")


S3VectorsResponse.create_index = create_whole_index


def tags_of(self):
    """The tags of the bucket or the index that a request names."""
    arn = unquote(self.path.split("/tags/", 1)[1])
    buckets = self.s3vectors_backend.vector_buckets
    owner = buckets.get(arn) or next((bucket.indexes[arn] for bucket in buckets.values() if arn in bucket.indexes), None)
    check(owner, "The specified resource could not be found")
    return owner.__dict__.setdefault("tags", {})


def tag_resource(self):
    tags_of(self).update(json.loads(self.body)["tags"])
    return "{}"


def untag_resource(self):
    for key in self.querystring["tagKeys"]:
        tags_of(self).pop(key, None)
    return "{}"


S3VectorsResponse.list_tags_for_resource = lambda self: json.dumps({"tags": tags_of(self)})
S3VectorsResponse.tag_resource = tag_resource
S3VectorsResponse.untag_resource = untag_resource


def in_pages(method, field):
    """Lists 500 at a time, by their names."""
    name_of = "vector_bucket_name" if field == "vectorBuckets" else "index_name"

    def answer(self):
        asked, result = json.loads(self.body), method(self)
        items = sorted(result.result[field], key=lambda item: getattr(item, name_of))
        start, most = int(asked.get("nextToken") or 0), asked.get("maxResults") or 500
        result.result[field] = items[start : start + most]
        if start + most < len(items):
            result.result["nextToken"] = str(start + most)
        return result

    return answer


S3VectorsResponse.list_vector_buckets = in_pages(S3VectorsResponse.list_vector_buckets, "vectorBuckets")
S3VectorsResponse.list_indexes = in_pages(S3VectorsResponse.list_indexes, "indexes")


delete_vector_bucket = S3VectorsBackend.delete_vector_bucket
S3VectorsBackend.delete_vector_bucket = lambda self, vector_bucket_name=None, **_: delete_vector_bucket(
    self, vector_bucket_name
)
