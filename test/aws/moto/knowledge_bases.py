"""Gives moto Bedrock's embeddings, and knowledge bases that keep in S3 Vectors what they read in the local S3."""

import json
import math
import re
from datetime import datetime, timezone
from itertools import count
from zlib import crc32

from moto.bedrockagent import exceptions
from moto.bedrockagent.responses import AgentsforBedrockResponse
from moto.bedrockruntime.models import BedrockRuntimeBackend
from moto.core.exceptions import ServiceException
from moto.iam.models import iam_backends
from moto.s3.models import s3_backends
from moto.s3vectors.models import s3vectors_backends
from vectors import put

stop_words = set("the and for are but not you all can was how what when where which with this that from your does into has have".split())


def embed(text, dimension):
    """Texts with the same words lie close together, which is as much as tests need of a model."""
    values = [0.0] * dimension
    for word in re.findall(r"\w{3,}", text.lower()):
        if word not in stop_words:
            place = crc32(word.encode())
            values[place % dimension] += 1 if place & 0x80000000 else -1
    length = math.hypot(*values)
    return [value / length for value in values] if length else [1 / math.sqrt(dimension)] * dimension


def invoke_model(_self, payload, model_id):
    if model_id.startswith("amazon.titan-embed-text-v2"):
        return {"embedding": embed(payload["inputText"], payload.get("dimensions", 1024))}
    if model_id.startswith("amazon.titan-embed-text-v1"):
        return {"embedding": embed(payload["inputText"], 1536)}
    if model_id.startswith("cohere.embed"):
        return {"embeddings": [embed(text, 1024) for text in payload["texts"]]}
    raise ModelNotFound(f"Could not resolve the foundation model from the provided model identifier: {model_id}")


class ModelNotFound(ServiceException):
    code = "ValidationException"


BedrockRuntimeBackend.invoke_model = invoke_model

numbers = count(1)


def new_id(kind):
    return f"{kind}{next(numbers):08d}"


def now():
    return datetime.now(timezone.utc).isoformat()


def told(record, *names):
    return {name: record[name] for name in names if record.get(name) is not None}


class Service(AgentsforBedrockResponse):
    """What is asked of the knowledge bases of one Region."""

    def bases(self):
        return self.bedrockagent_backend.knowledge_bases

    def place(self):
        """The knowledge base, the data source and the ingestion that the path names."""
        parts = self.path.strip("/").split("/")
        base = self.bases().get(parts[1])
        if not base:
            raise exceptions.ResourceNotFoundException(f"Knowledge base {parts[1]} was not found")
        source = base["sources"].get(parts[3]) if len(parts) > 3 else None
        if len(parts) > 3 and not source:
            raise exceptions.ResourceNotFoundException(f"Data source {parts[3]} was not found")
        return base, source, source["jobs"].get(parts[5]) if len(parts) > 5 and parts[4] == "ingestionjobs" else None

    def asked(self):
        return json.loads(self.body or "{}")

    def page(self, field, items):
        asked = self.asked()
        start, most = int(asked.get("nextToken") or 0), asked.get("maxResults") or 100
        more = {"nextToken": str(start + most)} if start + most < len(items) else {}
        return json.dumps({field: items[start : start + most], **more})

    def create_knowledge_base(self):
        asked = self.asked()
        if any(base["name"] == asked["name"] for base in self.bases().values()):
            raise exceptions.ConflictException(f"KnowledgeBase with name {asked['name']} already exists.")
        check_role(self.current_account, asked["roleArn"])
        model = asked["knowledgeBaseConfiguration"]["vectorKnowledgeBaseConfiguration"]
        dimension = dimension_of(model)
        index = self.index_of(asked["storageConfiguration"])
        if index.dimension != dimension:
            raise exceptions.ValidationException(
                "The knowledge base storage configuration provided is invalid... "
                f"Query vector contains invalid values or is invalid for this index: dimension {index.dimension}, not {dimension}"
            )
        base = {**asked, "knowledgeBaseId": new_id("KB"), "status": "CREATING", "sources": {}, "updatedAt": now()}
        self.bases()[base["knowledgeBaseId"]] = base
        return json.dumps({"knowledgeBase": self.whole(base)})

    def index_of(self, storage):
        """The index that a knowledge base keeps its vectors in."""
        place = storage["s3VectorsConfiguration"]
        arn = place.get("indexArn") or f"{place['vectorBucketArn']}/index/{place['indexName']}"
        for bucket in s3vectors_backends[self.current_account][self.region].vector_buckets.values():
            if arn in bucket.indexes:
                return bucket.indexes[arn]
        raise exceptions.ValidationException(f"The vector index {arn} could not be found")

    def whole(self, base):
        known = told(base, "knowledgeBaseId", "name", "description", "roleArn", "status", "updatedAt")
        arn = f"arn:aws:bedrock:{self.region}:{self.current_account}:knowledge-base/{base['knowledgeBaseId']}"
        configurations = told(base, "knowledgeBaseConfiguration", "storageConfiguration")
        return {**known, **configurations, "knowledgeBaseArn": arn, "createdAt": base["updatedAt"]}

    def get_knowledge_base(self):
        base, _, _ = self.place()
        shown = self.whole(base)
        base["status"] = "ACTIVE"  # by the next look
        return json.dumps({"knowledgeBase": shown})

    def list_knowledge_bases(self):
        names = ("knowledgeBaseId", "name", "description", "status", "updatedAt")
        return self.page("knowledgeBaseSummaries", [told(base, *names) for base in self.bases().values()])

    def delete_knowledge_base(self):
        base, _, _ = self.place()
        del self.bases()[base["knowledgeBaseId"]]
        return json.dumps({"knowledgeBaseId": base["knowledgeBaseId"], "status": "DELETING"})

    def create_data_source(self):
        (base, _, _), asked = self.place(), self.asked()
        if base["status"] != "ACTIVE":
            raise exceptions.ConflictException("The knowledge base is not ACTIVE yet.")
        if any(source["name"] == asked["name"] for source in base["sources"].values()):
            raise exceptions.ConflictException(f"DataSource with name {asked['name']} already exists.")
        source = {**asked, "dataSourceId": new_id("DS"), "status": "AVAILABLE", "jobs": {}, "documents": {}}
        source.update(knowledgeBaseId=base["knowledgeBaseId"], updatedAt=now())
        base["sources"][source["dataSourceId"]] = source
        return json.dumps({"dataSource": whole_source(source)})

    def get_data_source(self):
        return json.dumps({"dataSource": whole_source(self.place()[1])})

    def list_data_sources(self):
        names = ("knowledgeBaseId", "dataSourceId", "name", "description", "status", "updatedAt")
        return self.page("dataSourceSummaries", [told(each, *names) for each in self.place()[0]["sources"].values()])

    def start_ingestion_job(self):
        base, source, _ = self.place()
        if any(job["status"] in ("STARTING", "IN_PROGRESS") for job in source["jobs"].values()):
            raise exceptions.ConflictException("There is an ongoing ingestion job for this data source.")
        job = {"ingestionJobId": new_id("JOB"), "status": "STARTING", "startedAt": now(), "updatedAt": now()}
        job.update(knowledgeBaseId=base["knowledgeBaseId"], dataSourceId=source["dataSourceId"])
        source["jobs"][job["ingestionJobId"]] = job
        return json.dumps({"ingestionJob": shown_job(job)})

    def get_ingestion_job(self):
        base, source, job = self.place()
        shown = json.dumps({"ingestionJob": shown_job(job)})
        # It is one step further with each look, so that whoever follows it sees all of them.
        if job["status"] == "STARTING":
            job["status"] = "IN_PROGRESS"
        elif job["status"] == "IN_PROGRESS":
            ingest(self, base, source, job)
        return shown

    def list_ingestion_jobs(self):
        jobs = [shown_job(job) for job in reversed(self.place()[1]["jobs"].values())]
        return self.page("ingestionJobSummaries", [{**job, "failureReasons": None} for job in jobs])

    def list_knowledge_base_documents(self):
        return self.page("documentDetails", [shown_document(*each) for each in self.place()[1]["documents"].items()])


for name, method in vars(Service).items():
    if not name.startswith("__"):
        setattr(AgentsforBedrockResponse, name, method)


def whole_source(source):
    names = ("knowledgeBaseId", "dataSourceId", "name", "status", "dataSourceConfiguration", "updatedAt")
    return {**told(source, *names), "createdAt": source["updatedAt"]}


def shown_job(job):
    return {name: value for name, value in job.items()}


def shown_document(uri, document):
    identifier = {"dataSourceType": "S3", "s3": {"uri": uri}}
    return {"identifier": identifier, **told(document, "status", "statusReason", "updatedAt")}


def check_role(account, arn):
    """Bedrock must be allowed to take the role."""
    roles = iam_backends[account]["aws"].roles.values()
    role = next((role for role in roles if role.arn == arn), None)
    if not role or "bedrock.amazonaws.com" not in json.dumps(role.assume_role_policy_document):
        raise exceptions.ValidationException(
            "Bedrock Knowledge Base was unable to assume the given role. Provide the proper permissions and retry the request."
        )


def dimension_of(model):
    wanted = (model.get("embeddingModelConfiguration") or {}).get("bedrockEmbeddingModelConfiguration") or {}
    name = model["embeddingModelArn"].split("/")[-1]
    return wanted.get("dimensions") or (1536 if name.startswith("amazon.titan-embed-text-v1") else 1024)


def ingest(service, base, source, job):
    """Reads the folder of a data source, and puts an index in order by it."""
    place = source["dataSourceConfiguration"]["s3Configuration"]
    bucket_name = place["bucketArn"].split(":")[-1]
    bucket = s3_backends[service.current_account]["aws"].buckets.get(bucket_name)
    if not bucket or bucket.region_name != service.region:
        reasons = [f"The bucket {bucket_name} is not in {service.region}, or the role may not read it."]
        job.update(status="FAILED", failureReasons=reasons, updatedAt=now())
        return
    index = service.index_of(base["storageConfiguration"])
    dimension = index.dimension
    known, found, reasons = source["documents"], {}, []
    counted = dict.fromkeys(("New", "Modified"), 0)
    for name, key in bucket.keys.items():
        if name.endswith("/") or not any(name.startswith(prefix) for prefix in place.get("inclusionPrefixes", [""])):
            continue
        uri = f"s3://{bucket_name}/{name}"
        before = known.get(uri)
        if before and before["etag"] == key.etag and before["status"] == "INDEXED":
            found[uri] = before
            continue
        document = {"etag": key.etag, "status": "INDEXED", "updatedAt": now(), "keys": []}
        found[uri] = document
        try:
            vectors = [vector_of(uri, source, text, dimension) for text in passages(key.value)]
            put(index, vectors)
            document["keys"] = [vector["key"] for vector in vectors]
            counted["Modified" if before else "New"] += 1
        except (ServiceException, UnicodeDecodeError) as error:
            reason = "File format was not supported" if isinstance(error, UnicodeDecodeError) else error.message
            document.update(status="FAILED", statusReason=reason)
            reasons.append(f"Encountered error: {reason}. [Files: {uri}].")
    kept = {key for document in found.values() for key in document["keys"]}
    for document in known.values():
        for key in document["keys"]:
            if key not in kept:
                index.vectors.pop(key, None)
    index.orders = {}
    statistics = {
        "numberOfDocumentsScanned": len(found),
        "numberOfNewDocumentsIndexed": counted["New"],
        "numberOfModifiedDocumentsIndexed": counted["Modified"],
        "numberOfDocumentsDeleted": len(known.keys() - found.keys()),
        "numberOfDocumentsFailed": len(reasons),
    }
    source["documents"] = found
    job.update(status="COMPLETE", statistics=statistics, failureReasons=reasons, updatedAt=now())


def passages(content):
    return [text.strip() for text in content.decode().split("\n\n") if text.strip()]


def vector_of(uri, source, text, dimension):
    return {
        "key": new_id("passage-"),
        "data": {"float32": embed(text, dimension)},
        "metadata": {
            "x-amz-bedrock-kb-source-uri": uri,
            "x-amz-bedrock-kb-data-source-id": source["dataSourceId"],
            "AMAZON_BEDROCK_TEXT": text,
            "AMAZON_BEDROCK_METADATA": json.dumps({"source": {"sourceLocation": uri}}),
        },
    }
