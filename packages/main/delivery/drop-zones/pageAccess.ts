import { setTimeout as wait } from 'node:timers/promises';
import type { S3Client } from '@aws-sdk/client-s3';
import type { DropZone, PageBlocker, RemovedRule } from '@corvane/bridge/delivery/dropZones.ts';
import type { PublicAccessBlock } from '@corvane/bridge/permissions/publicAccessBlock.ts';
import { uninterrupted } from '../../connections/index.ts';
import { extractAwsErrorCode, isAccessDenied, isNotImplemented } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { policySetting, publicAccessBlockSetting } from '../../permissions/index.ts';
import { replaceSeen } from '../../s3/settings/replaceSeen.ts';
import {
  isPublic,
  nameOf,
  opens,
  opensAll,
  type Policy,
  parsePolicy,
  type Statement,
} from '../bucket-policy/statements.ts';
import { keyPrefixOf, pagesFolder } from './zoneKeys.ts';

/** A bucket and who works with it. */
export interface Bucket {
  /** From `holdClient`. */
  client: () => S3Client;
  bucketName: string;
  /** Ask S3 something about the bucket before: its ARN depends on where it is. */
  arn: () => string;
}

const statementName = 'DropZonesPublicRead';

/** What keeps everybody from reading the pages. */
export async function checkPublicAccess(bucket: Bucket): Promise<{
  ok: boolean;
  blockers: PageBlocker[];
  bpa: PublicAccessBlock | null;
  hasDropZonesStatement: boolean;
}> {
  const [bpa, policy] = await Promise.all([readBlock(bucket), readPolicyOf(bucket)]);
  const hasDropZonesStatement = policy.Statement.some(showsPages(bucket));
  const blockers: PageBlocker[] = [];
  if (bpa?.BlockPublicPolicy) blockers.push('BlockPublicPolicy');
  if (bpa?.RestrictPublicBuckets) blockers.push('RestrictPublicBuckets');
  if (!hasDropZonesStatement) blockers.push('MissingPolicyStatement');
  return { ok: !blockers.length, blockers, bpa, hasDropZonesStatement };
}

/** Lets everybody read the pages, and nothing else that is closed now. `zones` are those of the bucket. */
export async function ensurePublicAccess(
  bucket: Bucket,
  zones: readonly DropZone[],
): Promise<{ bpaChanged: boolean; policyChanged: boolean }> {
  const inPages = zones.find(({ prefix }) => prefix.startsWith(pagesFolder));
  if (inPages)
    throw codedError(
      'PublicPrefix',
      `Everybody could read what is uploaded for “${inPages.name}”, as it lands below ${pagesFolder}. Delete that upload request first, and move its files elsewhere.`,
    );
  const [block, policyText] = await Promise.all([readBlock(bucket), readWritablePolicy(bucket)]);
  const policy = readPolicy(policyText);
  refuseToOpenMore(bucket, block, policy);

  const mustLower = !!(block?.BlockPublicPolicy || block?.RestrictPublicBuckets);
  const isShown = policy.Statement.some(showsPages(bucket));
  // Also once somebody else signs in: what has been begun is ended with the same keys.
  const held = bucket.client();
  const target = { ...bucket, client: () => held };
  const wanted = withPages(policy, bucket.arn());
  await uninterrupted(async () => {
    const lowered = { ...block, BlockPublicPolicy: false, RestrictPublicBuckets: false };
    if (mustLower) await replaceSeen(blockOf(target), () => ({ seen: block, wanted: lowered }));
    if (isShown) return;
    try {
      await writePolicy(target, { seen: policyText, wanted }, mustLower ? pauses : []);
    } catch (error) {
      if (mustLower) await raiseAgain(target, { seen: lowered, wanted: block }, error);
      throw error;
    }
  });
  return { bpaChanged: mustLower, policyChanged: !isShown };
}

/** Ends that everybody can read the pages. Block Public Access stays as it is. */
export async function revokePublicAccess(bucket: Bucket): Promise<RemovedRule> {
  const setting = policyOf(bucket);
  const seen = await setting.read();
  if (seen === null) return { removed: false, reason: 'No bucket policy' };
  const policy = readPolicy(seen);
  const left = policy.Statement.filter(({ Sid }) => Sid !== statementName);
  if (left.length === policy.Statement.length)
    return { removed: false, reason: `${statementName} statement not found` };
  // S3 knows no policy without a statement.
  const wanted = left.length ? JSON.stringify({ ...policy, Statement: left }) : null;
  await replaceSeen(setting, () => ({ seen, wanted }));
  return { removed: true, deletedAll: !left.length };
}

/** Fails where everybody can read what is uploaded into a zone: strangers' pages would stand on the user's own site. */
export async function refusePublicPlace(bucket: Bucket, zone: DropZone): Promise<void> {
  const policy = await readPolicyOf(bucket);
  const place = `${bucket.arn()}/${keyPrefixOf(zone)}`;
  const opening = policy.Statement.find((statement) => opens(statement, place));
  if (!opening && !zone.prefix.startsWith(pagesFolder)) return;
  const reason = opening
    ? `, as the bucket policy's statement ${nameOf(opening, policy)} says`
    : ': the upload pages are there';
  throw codedError(
    'PublicPrefix',
    `Everybody can read what is in ${zone.prefix || 'this bucket'}${reason}. Strangers' files must not appear there. Choose another prefix or another bucket.`,
  );
}

/** Where public reading was restricted, all that is allowed to everybody takes effect once that is lifted. */
function refuseToOpenMore(bucket: Bucket, block: PublicAccessBlock | null, policy: Policy): void {
  if (!block?.RestrictPublicBuckets) return;
  const others = policy.Statement.filter(
    (statement) => isPublic(statement) && !isOnlyForPages(statement, bucket.arn()),
  );
  if (!others.length) return;
  const names = others.map((statement) => nameOf(statement, policy)).join(', ');
  throw codedError(
    'OthersBecomePublic',
    `Block Public Access now holds back more than the upload pages: the bucket policy also allows other things to everybody (statement ${names}). Remove or narrow that first, so that only the pages become public.`,
  );
}

function isOnlyForPages({ Action, Resource, NotAction, NotResource }: Statement, arn: string): boolean {
  const isReading = [Action].flat().every((action) => /^s3:getobject$/i.test(String(action)));
  const isInPages = (resource: unknown) => String(resource).startsWith(`${arn}/${pagesFolder}`);
  return !NotAction && !NotResource && isReading && [Resource].flat().every(isInPages);
}

function withPages(policy: Policy, arn: string): string {
  const statement = {
    Sid: statementName,
    Effect: 'Allow',
    Principal: '*',
    Action: 's3:GetObject',
    Resource: `${arn}/${pagesFolder}*`,
  };
  const others = policy.Statement.filter(({ Sid }) => Sid !== statementName);
  return JSON.stringify({ Version: '2012-10-17', ...policy, Statement: [...others, statement] });
}

async function readWritablePolicy(bucket: Bucket): Promise<string | null> {
  try {
    return await policyOf(bucket).read();
  } catch (error) {
    if (!isNotImplemented(error)) throw error;
    throw codedError(
      'NotImplemented',
      'This server knows no bucket policies, so it cannot show a page to everybody. Save the upload page to disk and send the file instead.',
    );
  }
}

/** In milliseconds. S3 may hold on to Block Public Access for a while after it was lowered. */
const pauses = [1000, 2000, 4000];

async function writePolicy(
  bucket: Bucket,
  change: { seen: string | null; wanted: string },
  [pause, ...laterPauses]: number[],
): Promise<void> {
  try {
    await replaceSeen(policyOf(bucket), () => change);
  } catch (error) {
    if (!pause || !isAccessDenied(error)) throw error;
    await wait(pause);
    await writePolicy(bucket, change, laterPauses);
  }
}

async function raiseAgain(
  bucket: Bucket,
  change: { seen: PublicAccessBlock; wanted: PublicAccessBlock | null },
  cause: unknown,
): Promise<void> {
  try {
    await replaceSeen(blockOf(bucket), () => change);
  } catch (error) {
    throw codedError(
      extractAwsErrorCode(cause),
      `${messageOf(cause)} Block Public Access was lowered before and could not be raised again (${messageOf(error)}). Look at it in the bucket's permissions.`,
    );
  }
}

const showsPages = (bucket: Bucket) => (statement: Statement) =>
  opensAll(statement, `${bucket.arn()}/${pagesFolder}`);

const policyOf = ({ client, bucketName }: Bucket) => policySetting(client, bucketName);
const blockOf = ({ client, bucketName }: Bucket) => publicAccessBlockSetting(client, bucketName);

const readPolicyOf = async (bucket: Bucket) => readPolicy(await noneIfUnknown(policyOf(bucket).read()));
const readBlock = (bucket: Bucket) => noneIfUnknown(blockOf(bucket).read());

/** Servers that do not know a setting of AWS have none that could open or close anything. */
async function noneIfUnknown<Setting>(reading: Promise<Setting | null>): Promise<Setting | null> {
  try {
    return await reading;
  } catch (error) {
    if (isNotImplemented(error)) return null;
    throw error;
  }
}

/** Reads the text of a policy, or none. Fails for one that could not be written back as it was. */
function readPolicy(text: string | null): Policy {
  const policy = parsePolicy(text);
  if (policy) return policy;
  throw codedError(
    'MalformedBucketPolicy',
    "The bucket's existing policy isn't valid JSON. Drop Zones won't overwrite it — fix or clear the bucket policy in the AWS console first.",
  );
}
