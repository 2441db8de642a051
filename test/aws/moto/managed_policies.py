"""Has AWS's own policies when one is asked for: moto has none, or makes all 1,400 of them for every account."""

import json

from moto.iam.aws_managed_policies import aws_managed_policies_data
from moto.iam.models import AWSManagedPolicy, IAMBackend


def with_policy(method):
    """Makes the policy that a method is about, if it is one of AWS."""

    def call(self, policy_arn, *others):
        if ":iam::aws:policy/" in policy_arn and policy_arn not in self.managed_policies:
            name = policy_arn.split("/")[-1]
            found = json.loads(aws_managed_policies_data).get(name)
            if found:
                policy = AWSManagedPolicy.from_data(name, self.account_id, self.region_name, found)
                self.managed_policies[policy.arn] = policy
        return method(self, policy_arn, *others)

    return call


for name in ["attach_role_policy", "attach_user_policy", "get_policy", "get_policy_version"]:
    setattr(IAMBackend, name, with_policy(getattr(IAMBackend, name)))
