/** Tags as IAM lists them. */
type RoleTags = readonly { Key?: string | undefined; Value?: string | undefined }[];

/** The names that Corvane gives a function's role: the one that the builder proposes, and the one for a role without a name. */
export function corvaneRoleNamesForFunction(
  functionName: string,
): [proposedName: string, defaultName: string] {
  // IAM takes no longer names.
  return [`${functionName}-role`.slice(0, 64), `OndrithCorvane-Lambda-${functionName}`.slice(0, 64)];
}

/** Whether Corvane has made a role for this function. */
export function corvaneRoleOwnedByFunction({
  functionName,
  bucketName,
  roleTags,
  allowLegacy = true,
}: {
  functionName: string;
  bucketName?: string | undefined;
  roleTags?: RoleTags | undefined;
  /** Roles of earlier releases do not name their function. Then that of the same bucket counts. */
  allowLegacy?: boolean | undefined;
}): boolean {
  // "Mirelo" is what Corvane was called before.
  if (!['Corvane', 'Mirelo'].includes(tagOf(roleTags, 'CreatedBy') ?? '')) return false;
  const owner = tagOf(roleTags, 'CorvaneFunction');
  if (owner !== undefined) return owner === functionName;
  return allowLegacy && Boolean(bucketName) && tagOf(roleTags, 'S3Bucket') === bucketName;
}

/** The other function that a role was made for. */
export function corvaneRoleOtherFunction(
  roleTags: RoleTags | undefined,
  functionName: string,
): string | undefined {
  const owner = tagOf(roleTags, 'CorvaneFunction');
  return owner && owner !== functionName ? owner : undefined;
}

export function otherFunctionRoleWarning(roleName: string, otherFunction: string): string {
  return `Role ${roleName} was created by Corvane for function ${otherFunction}. A later deploy or cleanup of ${otherFunction} may change or delete this role, which would break this function. Consider a role of its own.`;
}

/** Whether a deployed function's role is one that Corvane made for it and may change ("create"), or has to be left as it is. */
export function redeployRoleMode({
  functionName,
  roleArn,
  tags,
  roleTags,
  bucketName,
  tagsKnown = false,
}: {
  functionName: string;
  roleArn?: string | undefined;
  /** The function's own. */
  tags?: Readonly<Record<string, string>> | undefined;
  roleTags?: RoleTags | undefined;
  bucketName?: string | undefined;
  /** Whether `tags` were read, and so would name a role that the user has chosen. */
  tagsKnown?: boolean | undefined;
}): 'create' | 'existing' {
  if (!roleArn) return 'create';
  if (tags?.CorvaneExecutionRole === 'existing') return 'existing';
  const roleName = roleArn.slice(roleArn.lastIndexOf('/') + 1);
  if (corvaneRoleNamesForFunction(functionName).includes(roleName)) return 'create';
  const isOwn = corvaneRoleOwnedByFunction({ functionName, bucketName, roleTags, allowLegacy: tagsKnown });
  return isOwn ? 'create' : 'existing';
}

function tagOf(tags: RoleTags | undefined, key: string): string | undefined {
  return tags?.find(({ Key }) => Key === key)?.Value;
}
