/*
 * Reports for each bucket whether Block Public Access is fully on, and plans switching it on where
 * it is not. Origins are grouped by bucket first, as the setting belongs to the bucket and closing
 * it affects each origin that reads from it. The result is data only: the planned step carries the
 * setting as it was seen and as it is wanted.
 */
import { publicAccessBlockFlags as flags } from '@corvane/bridge/permissions/publicAccessBlock.ts';
import { isPublic, nameOf } from '../bucket-policy/statements.ts';
import { isReadSigned } from './lookAtOrigins.ts';
import type { FoundBucket, Look, Site } from './site.ts';

/** Whether the site's buckets are closed to all others. Those that CloudFront cannot read yet are not looked at. */
export function lookAtClosing(site: Site): Look[] {
  const places = Map.groupBy(site.origins, ({ bucket }) => bucket.name);
  return [...places.values()].flatMap((all) => {
    // With two origins on one bucket, one signed and one at the website address, 1 of 2 passes and
    // the bucket gets no look. Groups are never empty, so equal lengths also mean that there is a
    // first element.
    const signed = all.filter((place) => isReadSigned(site, place));
    return signed.length === all.length ? [lookAtBlock(site, signed[0]!.bucket)] : [];
  });
}

function lookAtBlock({ isDeployed }: Site, { name, arn, block, policy }: FoundBucket): Look {
  const look = { category: 'block-public-access', resource: arn };
  // A bucket without the setting has null here, so all flags count as open. Only these flags
  // appear among the changes, while the step sets the full list.
  const open = flags.filter((flag) => !block?.[flag]);
  if (!open.length)
    return {
      ...look,
      severity: 'ok',
      title: `“${name}” is closed to the public`,
      detail: 'Block Public Access is on. Visitors only get in through CloudFront.',
    };
  const title = `Block Public Access is not fully on for “${name}”`;
  // Until then CloudFront still asks without a signature in places.
  if (!isDeployed)
    return {
      ...look,
      severity: 'info',
      title,
      detail:
        'The distribution is still being deployed. Run the doctor again once it is: the bucket can be closed then without a page being refused.',
    };
  // Names the statements that grant something to everybody, so that the warning can say whose
  // access ends.
  const opening = policy.Statement.filter(isPublic).map((statement) => nameOf(statement, policy));
  return {
    ...look,
    severity: 'warning',
    title,
    detail: 'CloudFront does not need the bucket to be open, so nobody has to get past it.',
    fix: {
      id: `close:${name}`,
      title: 'Close the bucket to the public',
      summary: `Block Public Access is turned on for “${name}”. CloudFront goes on reading it with signed requests.`,
      changes: open.map((flag) => ({
        resource: arn,
        path: `PublicAccessBlock.${flag}`,
        before: block?.[flag] ?? false,
        after: true,
      })),
      permissions: ['s3:PutBucketPublicAccessBlock'],
      warnings: [
        "Whoever reads the bucket without signing in is refused from then on: visitors of its website address, plain links to its objects, and other distributions that don't sign.",
        ...(opening.length ? [`The policy now allows things to everybody in ${opening.join(', ')}.`] : []),
      ],
      steps: [
        {
          kind: 'put-public-access-block',
          bucketName: name,
          seen: block,
          wanted: Object.fromEntries(flags.map((flag) => [flag, true])),
        },
      ],
    },
  };
}
