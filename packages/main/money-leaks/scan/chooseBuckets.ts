/*
 * Fills run.items with a work item for each chosen bucket, and then finds the Regions that the
 * listing left open. Later steps take their buckets from these items through bucketsToRead, so
 * this has to come first.
 */
import { type Bucket, GetBucketLocationCommand, ListBucketsCommand } from '@aws-sdk/client-s3';
import { isOffline } from '../../errors/awsErrors.ts';
import { createWorkItem, describeError } from '../evidence/workItem.ts';
import { bucketsToRead, isOver, type ScanRun, takeStop } from './scanRun.ts';

const listingPages = 10;

/** Lists the account's buckets, and notes which of them are to be read: those that are `wanted`, or all without a name. */
export async function chooseBuckets(
  run: ScanRun,
  wanted: readonly string[],
  maxBuckets: number,
): Promise<void> {
  const listed = await listBuckets(run);
  if (run.cancelled) return;
  // The set keeps a name that was asked for twice from being reported twice.
  for (const name of new Set(wanted)) {
    if (listed.some(({ Name }) => Name === name)) continue;
    const detail = 'Not owned by the active account (not returned by ListBuckets).';
    run.accountChecks.push({ name: `Bucket ${name}`, status: 'skipped', detail });
  }
  const chosen = wanted.length ? listed.filter(({ Name = '' }) => wanted.includes(Name)) : listed;
  run.items = chosen.map(({ Name = '', BucketRegion }, place) => {
    const item = createWorkItem(Name, BucketRegion, run);
    // Buckets past the limit stay in run.items, so that the report shows them as skipped, while
    // bucketsToRead leaves them out. With a limit of 3, places 0 to 2 are read.
    if (place >= maxBuckets) {
      item.status.status = 'skipped';
      item.status.notes.push(`Skipped: bucket limit of ${maxBuckets} reached.`);
    }
    return item;
  });
  await findRegions(run);
}

async function listBuckets(run: ScanRun): Promise<Bucket[]> {
  const buckets: Bucket[] = [];
  let ContinuationToken: string | undefined;
  try {
    for (let pages = 0; pages < listingPages; pages++) {
      const page = await run.s3.send(new ListBucketsCommand({ MaxBuckets: 1000, ContinuationToken }));
      buckets.push(...(page.Buckets ?? []).filter(({ Name }) => Name));
      ContinuationToken = page.ContinuationToken;
      if (!ContinuationToken) break;
    }
  } catch (error) {
    // Any error but a stop fails the whole scan, since without the list there is nothing to read.
    if (takeStop(run, error)) return [];
    const reason = isOffline(error) ? '. There is no connection to AWS.' : '';
    throw new Error(`${describeError(error, 's3:ListAllMyBuckets')}${reason}`, { cause: error });
  }
  return buckets;
}

/** Asks where buckets are of which the list has not told it. */
async function findRegions(run: ScanRun): Promise<void> {
  const { s3, fallbackRegion, deps } = run;
  for (const item of bucketsToRead(run)) {
    if (item.region || isOver(run)) continue;
    try {
      // No LocationConstraint means us-east-1, and EU means eu-west-1; another value, such as
      // ap-south-1, is taken as it is.
      const { LocationConstraint } = await s3.send(new GetBucketLocationCommand({ Bucket: item.name }));
      // The oldest Regions have older names here.
      item.region =
        { '': 'us-east-1', EU: 'eu-west-1' }[String(LocationConstraint ?? '')] ?? `${LocationConstraint}`;
      deps.clients.noteRegion(item.name, item.region);
    } catch (error) {
      if (takeStop(run, error)) continue;
      // The assumed Region is told in the bucket's notes but not passed to noteRegion, which hears
      // only of answers from S3.
      item.region = fallbackRegion;
      item.status.notes.push(`${describeError(error, 's3:GetBucketLocation')}; assumed ${fallbackRegion}.`);
    }
    // The Region is held in three places, for the requests, the report and the detectors, and they
    // have to agree.
    item.status.region = item.region;
    item.input.region = item.region;
  }
}
