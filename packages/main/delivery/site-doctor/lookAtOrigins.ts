/*
 * Finds out for each bucket origin whether CloudFront can read it: whether the bucket was found,
 * whether the address names its Region, whether requests are signed, and whether the policy allows
 * them. Where something can be mended, the look carries a planned fix, built from two parts that
 * also work together: signing the requests and adding a statement to the bucket policy. Nothing is
 * changed at AWS here. The fixes only hold steps and the whole new configuration or policy.
 */
import type { Origin } from '@aws-sdk/client-cloudfront';
import { partition } from '@aws-sdk/core/client';
import { readerPolicy, withReader } from '@corvane/bridge/delivery/readerPolicy.ts';
import type { SiteFixChange } from '@corvane/bridge/delivery/siteDoctor.ts';
import { denialsOf, letsRead } from '../bucket-policy/readerRights.ts';
import { nameOf, opensAll } from '../bucket-policy/statements.ts';
import { bucketOrigin } from '../cloudfront/bucketOrigin.ts';
import {
  type FoundBucket,
  isFound,
  type Look,
  newControl,
  type PlannedFix,
  type Site,
  type SiteOrigin,
  type Step,
  withOrigin,
} from './site.ts';
import { updateOf } from './updateOf.ts';

type Place = SiteOrigin<FoundBucket>;

/** Whether CloudFront gets anything from the site's buckets. */
export function lookAtOrigins(site: Site): Look[] {
  return site.origins.flatMap((place) => {
    // This has to come first: the other looks read the policy and the Region, which a bucket that
    // could not be read does not have.
    if (!isFound(place)) return [unknownBucket(place)];
    if (place.kind === 'website') return [lookAtWebsite(site, place)];
    // The three are independent of each other, so an origin may have a wrong Region, be let in by
    // the policy and still meet a denial.
    return [...lookAtRegion(site, place), lookAtSigning(site, place), ...lookAtDenials(site, place)];
  });
}

/** Whether CloudFront signs what it asks of a bucket, and the bucket lets it in for that. */
export function isReadSigned(site: Site, place: SiteOrigin): place is Place {
  // The order of these tests matters to the types as well: the policy may only be read once the
  // bucket is known to be found. A website address fails at once, whatever its origin says about
  // access controls.
  return (
    place.kind === 'rest' &&
    isFound(place) &&
    isSigned(site, place.origin) &&
    letsRead(place.bucket.policy, readerOf(site, place))
  );
}

/**
 * The list holds only controls for S3 that sign always. An origin whose control signs never, or
 * only sometimes, therefore counts as unsigned, as does one without a control.
 */
const isSigned = ({ signingControls }: Site, { OriginAccessControlId: id }: Origin) =>
  signingControls.some((control) => control.id === id);

/**
 * The files are those below the origin's path, because CloudFront puts it before each address. For
 * the bucket “site” and the path “/live” that is arn:aws:s3:::site/live/, and without a path
 * arn:aws:s3:::site/.
 */
const readerOf = ({ arn }: Site, { origin, bucket }: SiteOrigin) => ({
  distributionArn: arn,
  files: `${bucket.arn}${origin.OriginPath ?? ''}/`,
});

/** As far as the bucket says. The account may restrict it further, and single objects may be open. */
const isOpen = ({ policy, block, arn }: FoundBucket) =>
  !block?.RestrictPublicBuckets && policy.Statement.some((statement) => opensAll(statement, `${arn}/`));

function unknownBucket({ bucket, origin }: SiteOrigin): Look {
  // The caller has ruled out a found bucket, but the type of the origin does not show that, hence
  // the cast.
  const { isMissing, failure } = bucket as Extract<typeof bucket, { failure: string }>;
  return {
    category: 'origin-access',
    resource: origin.DomainName,
    ...(isMissing
      ? {
          severity: 'error',
          title: `There is no bucket “${bucket.name}”`,
          detail:
            'The distribution asks it for every page. Create the bucket, or give the origin another one.',
        }
      : {
          severity: 'warning',
          title: `“${bucket.name}” could not be checked`,
          detail: `Whether CloudFront may read it is not known. ${failure}`,
        }),
  };
}

function lookAtRegion(site: Site, { origin, bucket }: Place): Look[] {
  // There is a result here, as readSite only keeps origins whose address this function recognized.
  const { region } = bucketOrigin(origin.DomainName)!;
  // An address that names no Region counts as us-east-1, so a bucket there needs no look. The same
  // address for a bucket in eu-central-1 gives a warning, and one that names a wrong Region an
  // error.
  if ((region ?? 'us-east-1') === bucket.region) return [];
  const DomainName = hostOf(bucket);
  return [
    {
      category: 'origin-access',
      // S3 learns everywhere where a bucket is, but takes up to a day for that.
      severity: region ? 'error' : 'warning',
      title: `The origin looks for “${bucket.name}” in another Region`,
      detail: `The bucket is in ${bucket.region}. S3 sends visitors on to its own address, where they are refused.`,
      resource: origin.DomainName,
      fix: updateOf(
        {
          id: `use-regional-address:${origin.Id}`,
          title: "Use the bucket's regional address",
          summary: `CloudFront asks ${DomainName} from then on.`,
        },
        [{ ...originPath(site, origin, 'DomainName'), before: origin.DomainName, after: DomainName }],
        withOrigin(site.config, { ...origin, DomainName }),
      ),
    },
  ];
}

/**
 * The cases go from the best to the worst, and each relies on the ones before it having been ruled
 * out: signed and let in, signed but not let in, then three kinds of unsigned requests.
 */
function lookAtSigning(site: Site, place: Place): Look {
  const { origin, bucket } = place;
  const look = { category: 'origin-access', resource: bucket.arn };
  if (isReadSigned(site, place))
    return {
      ...look,
      severity: 'ok',
      title: `CloudFront may read “${bucket.name}”`,
      detail: 'Its requests are signed, and the bucket policy lets this distribution in.',
    };
  // Only the policy is lacking here, so the fix adds a statement and leaves the distribution
  // alone.
  if (isSigned(site, origin))
    return {
      ...look,
      category: 'bucket-policy',
      severity: isOpen(bucket) ? 'warning' : 'error',
      title: `The policy of “${bucket.name}” does not let this distribution in`,
      detail: isOpen(bucket)
        ? 'It only gets its pages because everybody may read the bucket.'
        : 'CloudFront signs its requests, but no statement allows them. Every page answers 403.',
      fix: letIn(site, place),
    };
  // From here on the requests are unsigned, and the remaining three cases offer this same fix.
  // They differ in how urgent it is: an open bucket still works, a known identity works too, and
  // otherwise pages fail.
  const fix = signRequests(site, place, { S3OriginConfig: { OriginAccessIdentity: '' } });
  if (isOpen(bucket))
    return {
      ...look,
      severity: 'warning',
      title: `Everybody can read “${bucket.name}” past CloudFront`,
      detail:
        'CloudFront asks without a signature, which only works while the bucket is open to everybody. With signed requests, it can be closed.',
      fix,
    };
  // The setting is a path, of which the policy only needs to contain the end:
  // “origin-access-identity/cloudfront/E123” gives “E123”.
  const identity = origin.S3OriginConfig?.OriginAccessIdentity?.split('/').at(-1);
  if (identity && hasIdentity(bucket, identity))
    return {
      ...look,
      severity: 'info',
      title: `“${bucket.name}” is read by an origin access identity`,
      detail:
        'AWS has replaced these by origin access controls, which also read objects that are encrypted with KMS keys.',
      fix,
    };
  return {
    ...look,
    severity: 'error',
    title: `“${bucket.name}” refuses CloudFront`,
    detail: 'CloudFront asks without a signature, and the bucket is private. Every page answers 403.',
    fix,
  };
}

/** An identity can also be named by a canonical id, which only looks like that of an account. */
const hasIdentity = ({ policyText }: FoundBucket, identity: string) =>
  !!policyText && (policyText.includes(identity) || policyText.includes('"CanonicalUser"'));

/**
 * Gives one look for each statement that may deny this distribution its files. These come in
 * addition to the look at signing, as a denial wins over any statement that allows.
 */
function lookAtDenials(site: Site, place: Place): Look[] {
  const { policy, name, arn } = place.bucket;
  return denialsOf(policy, readerOf(site, place)).map((statement) => ({
    category: 'bucket-policy',
    severity: 'warning',
    title: `The policy of “${name}” may refuse CloudFront`,
    detail: `Statement ${nameOf(statement, policy)} denies reading, whatever else allows it. Corvane leaves it as it is: if pages answer 403, let the statement make an exception for CloudFront.`,
    resource: arn,
  }));
}

/** A bucket's website takes no signatures. */
function lookAtWebsite(site: Site, place: Place): Look {
  const { origin, bucket } = place;
  const look = { category: 'origin-access', resource: origin.DomainName };
  // Otherwise, single objects may be open.
  if (isOpen(bucket) || !bucket.block?.IgnorePublicAcls)
    return {
      ...look,
      severity: 'info',
      title: `Everybody can read “${bucket.name}” past CloudFront`,
      detail:
        "The distribution reads the bucket's website address, which only works while its objects are public.",
    };
  // A website is a custom origin, while the bucket's own address takes an S3 configuration
  // instead. The rest keeps the origin's id, by which withOrigin finds the one to replace.
  const { CustomOriginConfig, ...rest } = origin;
  const fix = signRequests(
    site,
    { ...place, origin: rest },
    { DomainName: hostOf(bucket), S3OriginConfig: { OriginAccessIdentity: '' } },
  );
  // The configuration in the last step already has the new address, as it was passed to
  // signRequests. The list of changes does not know of it, so it is put in front here.
  return {
    ...look,
    severity: 'error',
    title: `“${bucket.name}” refuses CloudFront`,
    detail:
      "The distribution reads the bucket's website address, which takes no signatures, and the bucket is private. Every page answers 403.",
    fix: {
      ...fix,
      changes: [
        { ...originPath(site, origin, 'DomainName'), before: origin.DomainName, after: hostOf(bucket) },
        ...fix.changes,
      ],
      warnings: ["The redirects and the error page of the bucket's website do not count at this address."],
    },
  };
}

/** Lets CloudFront sign what it asks of a bucket. The bucket lets it in before that. */
function signRequests(site: Site, place: Place, changes: Partial<Origin>): PlannedFix {
  const { origin, bucket } = place;
  // A control that another origin of the distribution uses is taken again, before one is looked up
  // by name.
  const used = site.config.Origins!.Items!.map(({ OriginAccessControlId: id }) => id);
  // The prefix takes 8 of the 50 characters, which leaves up to 42 for the bucket's name. The
  // distribution's id is added whole. Looking up and creating must use the same name, or a
  // repeated fix would not find its control again.
  const name = `corvane-${bucket.name}`.slice(0, 50);
  // The second is left of a fix that has not come to its end.
  const control =
    site.signingControls.find(({ id }) => used.includes(id)) ??
    site.signingControls.find((each) => each.name === `${name}-${site.id}`);
  const create: Step = {
    kind: 'create-origin-access-control',
    name: `${name}-${site.id}`,
    bucketName: bucket.name,
  };
  // Nothing is added if the policy already lets the distribution in, so that no second statement
  // for the same right appears.
  const grant = letsRead(bucket.policy, readerOf(site, place)) ? undefined : letIn(site, place);
  // The id of a control that is yet to be created is not known while planning, so a placeholder
  // takes its place in the configuration.
  const id = control?.id ?? newControl;
  const signed = { ...origin, ...changes, OriginAccessControlId: id };
  // The order of the steps counts. The control comes first, because the distribution has to name
  // it, and the update comes last: once CloudFront signs, a policy without the grant would refuse
  // it. The permissions follow the same choices, so an existing control or grant asks for none.
  return {
    id: `sign-requests:${origin.Id}`,
    title: 'Let CloudFront sign its requests',
    summary: `The distribution gets an origin access control, and “${bucket.name}” lets it read. The bucket itself opens to nobody else.`,
    changes: [
      ...(grant?.changes ?? []),
      {
        ...originPath(site, origin, 'OriginAccessControlId'),
        before: origin.OriginAccessControlId || undefined,
        after: id,
      },
    ],
    permissions: [
      ...(control ? [] : ['cloudfront:CreateOriginAccessControl']),
      ...(grant?.permissions ?? []),
      'cloudfront:UpdateDistribution',
    ],
    warnings: [],
    steps: [
      ...(control ? [] : [create]),
      ...(grant?.steps ?? []),
      { kind: 'update-distribution', config: withOrigin(site.config, signed) },
    ],
  };
}

/** Adds to a bucket's policy that this distribution may read. */
function letIn({ arn }: Site, { origin, bucket }: Place): PlannedFix {
  // The whole policy is written, not just the statement, so the new text is made from the one that
  // was read. That one goes along in the step as what was seen.
  const added = readerPolicy(bucket.name, arn);
  const change: SiteFixChange = { resource: bucket.arn, path: 'Policy.Statement', after: added.Statement[0] };
  return {
    id: `let-in:${origin.Id}`,
    title: 'Let this distribution read the bucket',
    summary: `The policy of “${bucket.name}” gets one more statement. All others stay as they are.`,
    changes: [change],
    permissions: ['s3:PutBucketPolicy'],
    warnings: [],
    steps: [
      {
        kind: 'put-bucket-policy',
        bucketName: bucket.name,
        seen: bucket.policyText,
        policy: withReader(bucket.policyText, added),
      },
    ],
  };
}

/**
 * The ending depends on the partition of the Region: “site” in eu-central-1 gives
 * site.s3.eu-central-1.amazonaws.com, while Regions in China end in amazonaws.com.cn.
 */
const hostOf = ({ name, region }: FoundBucket) => `${name}.s3.${region}.${partition(region).dnsSuffix}`;

/**
 * Says where in the configuration a change lies, such as Origins[main].DomainName for the origin
 * with the id “main”.
 */
const originPath = ({ id }: Site, { Id }: Origin, member: string) => ({
  resource: id,
  path: `Origins[${Id}].${member}`,
});
