import type { IAM } from '@aws-sdk/client-iam';
import { ifThere } from '../deploy/ifThere.ts';
import { inlinePolicyName } from '../deploy/roleOfDeploy.ts';

/** Deletes a role that Corvane made, with the policies that it gave it. IAM refuses while it has others. */
export async function deleteOwnedRole(iam: IAM, RoleName: string, partition: string): Promise<void> {
  await iam.getRole({ RoleName });
  const { Tags = [] } = await iam.listRoleTags({ RoleName });
  // "Mirelo" is what Corvane was called before.
  if (!Tags.some(({ Key, Value }) => Key === 'CreatedBy' && (Value === 'Corvane' || Value === 'Mirelo'))) {
    throw new Error('Role is externally managed; it was retained');
  }
  for (const PolicyName of [inlinePolicyName, 'S3ReadAccess'])
    await ifThere(iam.deleteRolePolicy({ RoleName, PolicyName }));
  for (const name of ['service-role/AWSLambdaBasicExecutionRole', 'AWSXRayDaemonWriteAccess'])
    await ifThere(iam.detachRolePolicy({ RoleName, PolicyArn: `arn:${partition}:iam::aws:policy/${name}` }));
  await iam.deleteRole({ RoleName });
}
