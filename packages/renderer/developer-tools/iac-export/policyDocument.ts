interface Statement {
  Resource?: string | string[];
  NotResource?: string | string[];
}

/** A bucket's policy as it was written, with all its elements. */
export interface PolicyDocument {
  /** Without one, AWS reads the policy by the rules of 2008, in which "${aws:username}" is plain text. */
  Version?: string;
  Id?: string;
  Statement?: Statement | Statement[];
}

/** Nothing for a text that is no policy. */
export function parsePolicy(text: string): PolicyDocument | undefined {
  try {
    const policy: unknown = JSON.parse(text);
    return typeof policy === 'object' && policy !== null && !Array.isArray(policy) ? policy : undefined;
  } catch {
    return undefined;
  }
}

/**
 * The statements of a policy, in which the bucket's own ARN has become a reference. `refer` gets what follows the ARN, such as
 * "/public/*". Everything else stays as it is, other buckets whose names begin alike among it.
 */
export function referToBucket(
  { Statement = [] }: PolicyDocument,
  bucketName: string,
  refer: (rest: string) => unknown,
): object[] {
  const map = (resource: string) => {
    const [arn, name, rest = ''] = /^arn:[\w-]+:s3:::([^/]*)(\/.*)?$/s.exec(resource) ?? [];
    return arn !== undefined && name === bucketName ? refer(rest) : resource;
  };
  const mapAll = (resources: string | string[]) =>
    Array.isArray(resources) ? resources.map(map) : map(resources);
  return [Statement].flat().map((statement) => ({
    ...statement,
    ...(statement.Resource && { Resource: mapAll(statement.Resource) }),
    ...(statement.NotResource && { NotResource: mapAll(statement.NotResource) }),
  }));
}
