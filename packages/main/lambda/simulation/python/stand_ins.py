"""Stand-ins for the packages that lead to AWS. Buckets hold the fixtures, and nothing changes."""
import base64
import io
import sys
from types import ModuleType

from journal import to_json

SAMPLE_CONTENT = b"simulated object content"
SAMPLE = {"ContentType": "application/octet-stream", "ContentLength": 1024}
ETAG = '"simulated"'


def register(journal, fixtures):
    def client(service_name, *_, **__):
        return S3Client(journal, fixtures) if service_name == "s3" else Client(journal, service_name)

    add_module("boto3", client=client)
    add_module("botocore")
    add_module("botocore.config", Config=Config)
    add_module("botocore.exceptions", ClientError=ClientError, __getattr__=make_exception)
    add_powertools(journal)


def add_module(name, **members):
    module = ModuleType(name)
    module.__dict__.update(members)
    # Others can be imported from it.
    module.__path__ = []
    sys.modules[name] = module
    parent, _, own_name = name.rpartition(".")
    if parent:
        setattr(sys.modules[parent], own_name, module)


class Config:
    def __init__(self, **options):
        self.__dict__.update(options)


class ClientError(Exception):
    """What AWS refuses, as botocore tells of it."""

    def __init__(self, error_response, operation_name):
        error = error_response.get("Error", {})
        super().__init__(f"{error.get('Code', 'Unknown')}: {error.get('Message', 'Unknown')}")
        self.response = error_response
        self.operation_name = operation_name


class NoSuchKey(ClientError):
    def __init__(self, key, code, operation_name):
        response = {"Error": {"Code": code, "Message": key}, "ResponseMetadata": {"HTTPStatusCode": 404}}
        super().__init__(response, operation_name)

    def __str__(self):
        return f"NoSuchKey: {self.response['Error']['Message']}"


def make_exception(name):
    """The other errors of botocore: a handler may name them, and never gets one."""
    if name.startswith("_"):
        raise AttributeError(name)
    exception = type(name, (Exception,), {})
    setattr(sys.modules["botocore.exceptions"], name, exception)
    return exception


class Exceptions:
    ClientError = ClientError
    NoSuchKey = NoSuchKey


class Body:
    def __init__(self, content):
        self._stream = io.BytesIO(content)

    def read(self, amount=None):
        return self._stream.read(amount)

    def iter_chunks(self, chunk_size=1024):
        return iter(lambda: self._stream.read(chunk_size), b"")

    def iter_lines(self, *_, **__):
        return iter(self._stream.read().splitlines())

    def close(self):
        pass


class Client:
    """A client of a service that knows nothing."""

    exceptions = Exceptions
    answer = {}

    def __init__(self, journal, service):
        self._journal = journal
        self._service = service

    def __getattr__(self, operation):
        if operation.startswith("_"):
            raise AttributeError(operation)

        def call(*positional, **arguments):
            self._journal.call(self._service, operation, {**self._name(operation, positional), **arguments})
            return dict(self.answer)

        return call

    def _name(self, operation, positional):
        return {}


class S3Client(Client):
    answer = {"ETag": ETAG}

    def __init__(self, journal, fixtures):
        super().__init__(journal, "s3")
        self._fixtures = fixtures

    def head_object(self, **arguments):
        self._journal.call("s3", "head_object", arguments)
        # An answer without a body has no other code.
        fixture = self._find(arguments, "404", "HeadObject")
        return describe(fixture) if fixture else {**SAMPLE, "Metadata": {}}

    def get_object(self, **arguments):
        self._journal.call("s3", "get_object", arguments)
        fixture = self._find(arguments, "NoSuchKey", "GetObject")
        if not fixture:
            return {"Body": Body(SAMPLE_CONTENT), **SAMPLE}
        return {"Body": Body(content_of(fixture)), **describe(fixture)}

    def get_object_tagging(self, **arguments):
        self._journal.call("s3", "get_object_tagging", arguments)
        return {"TagSet": []}

    def download_file(self, Bucket, Key, Filename, **_):
        with open(Filename, "wb") as file:
            self.download_fileobj(Bucket, Key, file)

    def download_fileobj(self, Bucket, Key, Fileobj, **_):
        Fileobj.write(self.get_object(Bucket=Bucket, Key=Key)["Body"].read())

    def _find(self, arguments, code, operation):
        bucket, key = arguments.get("Bucket"), arguments.get("Key")
        for fixture in self._fixtures:
            if (fixture["bucket"], fixture["key"]) == (bucket, key):
                return fixture
        if self._fixtures:
            raise NoSuchKey(key, code, operation)
        return None

    def _name(self, operation, positional):
        if operation not in ("upload_file", "upload_fileobj"):
            return {}
        names = dict(zip(("Source", "Bucket", "Key"), positional))
        return {**names, "Source": str(names["Source"])} if names else {}


def content_of(fixture):
    return base64.b64decode(fixture["bodyBase64"])


def describe(fixture):
    return {
        "ContentType": fixture.get("contentType"),
        "ContentLength": len(content_of(fixture)),
        "Metadata": fixture.get("metadata") or {},
        "ETag": fixture.get("eTag"),
    }


def unchanged(function=None, **_):
    """A decorator, used with or without arguments, that does nothing."""
    return function if callable(function) else unchanged


def add_powertools(journal):
    def logs(level):
        def log(_, message, *__, **details):
            journal.log(f"[{level}] {message}{' ' + to_json(details) if details else ''}")

        return log

    class Logger:
        def __init__(self, *_, **__):
            pass

        info = logs("info")
        warning = warn = logs("warning")
        error = exception = logs("error")
        debug = logs("debug")
        inject_lambda_context = staticmethod(unchanged)

    class Tracer:
        def __init__(self, *_, **__):
            pass

        capture_lambda_handler = capture_method = staticmethod(unchanged)

    class Metrics:
        def __init__(self, *_, **__):
            pass

        log_metrics = staticmethod(unchanged)

        def add_metric(self, *, name, value, **_):
            journal.log(f"[metric] {name}={value}")

    class MetricUnit:
        Count = "Count"
        Bytes = "Bytes"
        Milliseconds = "Milliseconds"

    add_module("aws_lambda_powertools", Logger=Logger, Tracer=Tracer, Metrics=Metrics)
    add_module("aws_lambda_powertools.metrics", MetricUnit=MetricUnit)
    add_module("aws_lambda_powertools.utilities")
    add_module("aws_lambda_powertools.utilities.typing", LambdaContext=LambdaContext)


class LambdaContext:
    pass
