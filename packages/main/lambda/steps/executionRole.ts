/*
 * Makes and removes the IAM role under which a function reads one bucket. Both directions take
 * their policies from the same constant and the same list, so removal takes off what creation may
 * have put on; a policy added to only one side would make IAM refuse the deletion.
 */
import type { IAM } from '@aws-sdk/client-iam';
import { hasCode } from '../../errors/awsErrors.ts';
import { toBucketArn } from '../../s3/bucketArn.ts';
import { partitionOf } from '../../s3/partitionOf.ts';
import { ifThere } from '../deploy/ifThere.ts';

interface RoleAsked {
  roleName: string;
  region: string;
}

const inlinePolicy = 'S3ReadAccess';

/** Makes a role with which a function reads a bucket. One that is there already is left as it is. */
export async function createExecutionRole(
  iam: IAM,
  {
    roleName: RoleName,
    region,
    bucketName,
    enableXray,
  }: RoleAsked & { bucketName: string; enableXray?: boolean | undefined },
): Promise<{ roleArn: string; reused: boolean }> {
  const Tags = [
    { Key: 'CreatedBy', Value: 'Corvane' },
    { Key: 'S3Bucket', Value: bucketName },
  ];
  const created = await iam
    .createRole({
      RoleName,
      AssumeRolePolicyDocument: policyOf({
        Effect: 'Allow',
        Principal: { Service: 'lambda.amazonaws.com' },
        Action: 'sts:AssumeRole',
      }),
      Description: `Execution role for Lambda function triggered by S3 bucket ${bucketName}`,
      Tags,
    })
    .catch((error) => {
      // The error may come under either name. Only this one means that the role can be reused;
      // others go on to the caller.
      if (hasCode(error, 'EntityAlreadyExistsException', 'EntityAlreadyExists')) return undefined;
      throw error;
    });
  if (!created) {
    // Read only for its ARN. The function returns before the policies below, so the bucket asked
    // for changes nothing in a reused role.
    const { Role } = await iam.getRole({ RoleName });
    return { roleArn: Role?.Arn ?? '', reused: true };
  }
  const [basic, tracing] = managedPolicies(region);
  for (const PolicyArn of enableXray ? [basic, tracing] : [basic])
    await iam.attachRolePolicy({ RoleName, PolicyArn });
  const bucketArn = toBucketArn(bucketName, partitionOf(region));
  await iam.putRolePolicy({
    RoleName,
    PolicyName: inlinePolicy,
    PolicyDocument: policyOf(
      {
        Sid: 'S3ReadAccess',
        Effect: 'Allow',
        Action: ['s3:GetObject', 's3:GetObjectVersion', 's3:GetObjectTagging'],
        Resource: `${bucketArn}/*`,
      },
      {
        Sid: 'S3BucketAccess',
        Effect: 'Allow',
        Action: ['s3:ListBucket', 's3:GetBucketLocation'],
        Resource: bucketArn,
      },
    ),
  });
  return { roleArn: created.Role?.Arn ?? '', reused: false };
}

/** Deletes a role with what it was made with. IAM refuses while it has other policies. */
export async function deleteExecutionRole(
  iam: IAM,
  { roleName: RoleName, region }: RoleAsked,
): Promise<void> {
  // Tracing is detached without knowing whether it was ever attached; ifThere lets a missing
  // policy pass.
  for (const PolicyArn of managedPolicies(region))
    await ifThere(iam.detachRolePolicy({ RoleName, PolicyArn }));
  await ifThere(iam.deleteRolePolicy({ RoleName, PolicyName: inlinePolicy }));
  // Not wrapped in ifThere, so a role that does not exist is an error here.
  await iam.deleteRole({ RoleName });
}

const policyOf = (...Statement: object[]) => JSON.stringify({ Version: '2012-10-17', Statement });

/**
 * The partition follows the region: cn-north-1 gives arn:aws-cn:iam::aws:policy. Callers rely on
 * the order, basic before tracing.
 */
function managedPolicies(region: string): [basic: string, tracing: string] {
  const policies = `arn:${partitionOf(region)}:iam::aws:policy`;
  return [`${policies}/service-role/AWSLambdaBasicExecutionRole`, `${policies}/AWSXRayDaemonWriteAccess`];
}
