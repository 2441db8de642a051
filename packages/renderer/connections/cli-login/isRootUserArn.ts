/** Whether the identity is the root user of an AWS account. */
export function isRootUserArn(arn: string): boolean {
  return /^arn:[^:]+:iam::\d{12}:root$/.test(arn.trim());
}
