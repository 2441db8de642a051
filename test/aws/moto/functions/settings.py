"""Mends what moto 5.2 keeps and tells of a function's code and settings."""

import copy
import json
from urllib.parse import unquote
from uuid import uuid4

from moto.awslambda import urls
from moto.awslambda.exceptions import (
    InvalidParameterValueException,
    PreconditionFailedException,
    UnknownEventConfig,
)
from moto.awslambda.models import EventInvokeConfig, LambdaBackend, LambdaFunction, LambdaStorage
from moto.awslambda.policy import Policy
from moto.awslambda.responses import LambdaResponse
from moto.core.responses import ActionResult
from packages import packages

# Settings that it forgets when a function is made, changed, or told of.
others = ["DeadLetterConfig", "FileSystemConfigs", "KMSKeyArn", "LoggingConfig"]


def take_settings(function, settings):
    function.others = {**getattr(function, "others", {}), **{name: settings[name] for name in others if name in settings}}


def mark_change(function):
    """Each change gives a function another revision, those of its policy among them."""
    function.revision_id = function.policy.revision = str(uuid4())


def refuse_other_revision(function, revision):
    if revision and revision != function.revision_id:
        raise PreconditionFailedException(
            "The Revision Id provided does not match the latest Revision Id. "
            "Call the GetFunction/GetAlias API to retrieve the latest Revision Id"
        )


make_function = LambdaFunction.__init__


def make_with_revision(self, account_id, spec, region, version=1):
    if spec.get("PackageType", "Zip") == "Zip" and not (spec.get("Handler") and spec.get("Runtime")):
        raise InvalidParameterValueException(
            "Runtime and Handler are mandatory parameters for functions created with deployment packages."
        )
    self.revision_id, self.event_settings = None, {}
    make_function(self, account_id, spec, region, version)
    take_settings(self, spec)
    mark_change(self)


get_configuration = LambdaFunction.get_configuration


def tell_all(self, on_create=False):
    configuration = {**get_configuration(self, on_create), **self.others, "RevisionId": self.revision_id}
    configuration.setdefault("LoggingConfig", {"LogFormat": "Text", "LogGroup": self.logs_group_name})
    return configuration


def update_configuration(self, function_name, qualifier, body):
    function = self.get_function(function_name, qualifier)
    refuse_other_revision(function, body.get("RevisionId"))
    function.update_configuration(body)
    if "TracingConfig" in body:
        function.tracing_config = body["TracingConfig"]
    if "EphemeralStorage" in body:
        function.ephemeral_storage = body["EphemeralStorage"]["Size"]
    take_settings(function, body)
    mark_change(function)
    return function.get_configuration()


def update_code(self, function_name, qualifier, body):
    function = self.get_function(function_name, qualifier)
    refuse_other_revision(function, body.get("RevisionId"))
    if not body.get("DryRun"):
        function.update_function_code(body)
        function.architectures = body.get("Architectures", function.architectures)
        mark_change(function)
    return (self.publish_version(function_name) if body.get("Publish") else function).get_configuration()


def publish_version(self, name_or_arn, description=""):
    """Makes a version only of what has changed since the last one, and takes no number twice: moto does at times."""
    function = self.get_function_by_name_or_arn_forbid_qualifier(name_or_arn)
    versions = self._functions[function.function_name]["versions"]
    if versions and not function.code_or_config_updated:
        return versions[-1]
    function.code_or_config_updated = False
    function.last_number = getattr(function, "last_number", 0) + 1
    published = copy.copy(function)
    published.set_version(function.last_number)
    published.description = description or function.description
    versions.append(published)
    self._arns[published.function_arn] = published
    return published


publish_answer = LambdaResponse.publish_version


def publish_checked(self):
    function = self.backend.get_function(unquote(self.path.split("/")[-2]))
    refuse_other_revision(function, json.loads(self.body or "{}").get("RevisionId"))
    return publish_answer(self)


add_statement, del_statement = Policy.add_statement, Policy.del_statement


def add_to_policy(self, *arguments):
    statement, _ = add_statement(self, *arguments)
    mark_change(self.parent)
    return statement, self.revision


def delete_from_policy(self, sid, revision=""):
    del_statement(self, sid, revision[0] if revision else "")
    mark_change(self.parent)


LambdaFunction.__init__ = make_with_revision
LambdaFunction.get_configuration = tell_all
LambdaBackend.update_function_configuration = update_configuration
LambdaBackend.update_function_code = update_code
LambdaStorage.publish_version = publish_version
LambdaResponse.publish_version = publish_checked
Policy.add_statement = add_to_policy
Policy.del_statement = delete_from_policy


get_function = LambdaResponse.get_function


def tell_address(self):
    """Tells an address from which the package can be fetched, as moto does not have it where it says."""
    answered = json.loads(get_function(self))
    function = self.backend.get_function(unquote(self.path.rsplit("/", 1)[-1]), self._get_param("Qualifier"))
    if answered.get("Code", {}).get("Location"):
        packages[function.code_digest] = function.code_bytes
        answered["Code"]["Location"] = f"http://{self.headers['Host']}/moto-api/packages/{function.code_digest}"
    return json.dumps(answered)


LambdaResponse.get_function = tell_address


def recursion_of(self):
    return self.backend.get_function(unquote(self.path.split("/")[-2]))


def get_recursion(self):
    return json.dumps({"RecursiveLoop": getattr(recursion_of(self), "recursive_loop", "Terminate")})


def put_recursion(self):
    recursion_of(self).recursive_loop = self.json_body["RecursiveLoop"]
    return get_recursion(self)


LambdaResponse.get_function_recursion_config = get_recursion
LambdaResponse.put_function_recursion_config = put_recursion
urls.url_paths[r"{0}/(?P<api_version>[^/]+)/functions/(?P<function_name>[\w_:%-]+)/recursion-config$"] = (
    LambdaResponse.dispatch
)


def event_settings(self):
    """What is set for events that nobody waits for: each version and alias has settings of its own, which moto mixes up."""
    function = self.backend.get_function(unquote(self.path.split("/")[3]))
    qualifier = self.querystring.get("Qualifier", ["$LATEST"])[0]
    return function, function.event_settings, qualifier


def put_event_settings(self, before=None):
    function, settings, qualifier = event_settings(self)
    arn = f"{function.function_arn}:{qualifier}"
    settings[qualifier] = EventInvokeConfig(arn, function.last_modified, {**(before or {}), **self.json_body})
    return ActionResult(settings[qualifier].response())


def update_event_settings(self):
    return put_event_settings(self, find_event_settings(self).config)


def find_event_settings(self):
    function, settings, qualifier = event_settings(self)
    if qualifier not in settings:
        raise UnknownEventConfig(f"{function.function_arn}:{qualifier}")
    return settings[qualifier]


def get_event_settings(self):
    return ActionResult(find_event_settings(self).response())


def delete_event_settings(self):
    find_event_settings(self)
    _, settings, qualifier = event_settings(self)
    del settings[qualifier]
    return 204, {"status": 204}, ""


LambdaResponse.put_function_event_invoke_config = put_event_settings
LambdaResponse.update_function_event_invoke_config = update_event_settings
LambdaResponse.get_function_event_invoke_config = get_event_settings
LambdaResponse.delete_function_event_invoke_config = delete_event_settings


get_layers = LambdaFunction._get_layers_data


def take_layers(self, arns):
    """Takes layers of other accounts as they are: moto only knows those of its own."""
    own = [arn for arn in arns if f":{self.account_id}:" in arn]
    known = {layer["Arn"]: layer for layer in get_layers(self, own)}
    return [known.get(arn, {"Arn": arn, "CodeSize": 1}) for arn in arns]


LambdaFunction._get_layers_data = take_layers
