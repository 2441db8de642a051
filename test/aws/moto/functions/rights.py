"""Lets functions do at AWS only what their roles allow. Everybody else may do everything."""

from fnmatch import fnmatchcase

from moto.core.authorization import ActionAuthenticatorMixin
from moto.iam.access_control import IAMPolicy, PermissionResult
from moto.iam.models import iam_backends
from moto.sts.models import sts_backends

# The keys that functions were given.
function_keys = set()


def assume_role(function):
    """Keys with the rights of the function's role, as environment variables."""
    sts = sts_backends[function.account_id][function.partition]
    role = sts.assume_role(
        region_name=function.region,
        role_session_name=function.function_name,
        role_arn=function.role,
        policy="",
        duration=3600,
        external_id="",
    )
    function_keys.add(role.access_key_id)
    return {
        "AWS_ACCESS_KEY_ID": role.access_key_id,
        "AWS_SECRET_ACCESS_KEY": role.secret_access_key,
        "AWS_SESSION_TOKEN": role.session_token,
    }


def role_allows(function, action, resource):
    """Whether the function's role has a right."""
    iam = iam_backends[function.account_id][function.partition]
    role = iam.get_role_by_arn(function.role)
    policies = [*role.policies.values(), *role.managed_policies.values()]
    judged = [IAMPolicy(policy).is_action_permitted(action, resource) for policy in policies]
    return PermissionResult.PERMITTED in judged and PermissionResult.DENIED not in judged


authorize = ActionAuthenticatorMixin._authenticate_and_authorize_action


def authorize_function(self, iam_request_cls, resource="*"):
    if self.get_access_key() not in function_keys:
        return authorize(self, iam_request_cls, resource)
    request = iam_request_cls(
        account_id=self.current_account,
        method=self.method,
        path="",
        data=self.data,
        body=b"",
        headers=self.headers,
        action=self._get_action(),
    )
    request.check_action_permitted(resource)


ActionAuthenticatorMixin._authenticate_and_authorize_action = authorize_function


def may_be_called(function, service, source_arn):
    """Whether the function's own policy lets a service of AWS call it for this source."""
    for statement in function.policy.statements:
        conditions = {
            name.lower(): value
            for comparison in statement.get("Condition", {}).values()
            for name, value in comparison.items()
        }
        if (
            statement["Effect"] == "Allow"
            and statement["Principal"] in ({"Service": service}, "*")
            and statement["Action"] in ("lambda:InvokeFunction", "lambda:*")
            and fnmatchcase(source_arn, conditions.get("aws:sourcearn", "*"))
            and conditions.get("aws:sourceaccount", function.account_id) == function.account_id
        ):
            return True
    return False
