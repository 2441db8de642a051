/*
 * Works out what a deploy would do to a site and locks that in as a plan, which a later request
 * runs by its id. The local files and the bucket's objects are matched by relative path, and the
 * records of earlier deploys decide whether an object without a file may be deleted or belongs to
 * somebody else. The answer for the window is a summary; the rows to act on stay in `plans`.
 */
import { randomUUID } from 'node:crypto';
import type { DeployPlan, PublishEnvironment } from '@corvane/bridge/publish/sites.ts';
import type { SyncItem, SyncRow } from '@corvane/bridge/two-panes/localSync.ts';
import { inLanes } from '../async/inLanes.ts';
import { holdClient } from '../connections/index.ts';
import { requireInput } from '../requests/inputs.ts';
import { isSameETag } from '../s3/eTags.ts';
import { placeOf } from '../s3/places/jobPlaces.ts';
import { refuseMeeting } from '../s3/places/refuseMeeting.ts';
import { listS3SyncInventory, scanLocalFolder } from '../two-panes/index.ts';
import { contentComparer } from './compareSite.ts';
import type { PublishServices } from './publishServices.ts';
import { gatherPaths, visitorPaths } from './visitorPaths.ts';

const mostFiles = 100_000;

/** Compares the folder of a site with its bucket. It changes nothing but what is remembered of earlier deploys. */
export async function planDeploy(
  services: PublishServices,
  environment: PublishEnvironment,
): Promise<DeployPlan> {
  const { clients, identity, work, folders, records, plans } = services;
  const client = holdClient(services);
  const { id, bucket, prefix, startPage } = environment;
  await refuseMeeting(work, { takes: [placeOf(services, bucket, prefix)] });
  const root = await folders.resolve(environment.folder, 'read');
  await clients.locateBucket(bucket);
  const [local, remote] = await Promise.all([
    scanLocalFolder(root, mostFiles),
    listS3SyncInventory(client, { bucket, prefix }, mostFiles),
  ]);
  // With a cut listing, a file that was merely not listed would look new, or its object foreign or
  // gone, so no plan is made from one.
  requireInput(
    !local.truncated && !remote.truncated,
    'The folder or the site has more than 100,000 files, which is too much for one deploy.',
    'TooManyFiles',
  );
  const files = local.items.filter(({ relativePath }) => !hiddenPart(relativePath));
  requireInput(
    files.some(({ relativePath }) => relativePath === startPage),
    `The folder has no ${startPage}. Has the build failed? Nothing was changed.`,
    'NoStartPage',
  );

  const objects = new Map(remote.items.map((item) => [item.relativePath, item]));
  // Three cases matter below: a key that is absent was not deployed from here, one with an ETag
  // was uploaded to the end, and one with undefined was announced but not seen to end.
  const deployed = records.deployed(id);
  const isSame = contentComparer({ root, bucket, client });
  const uploads: SyncRow[] = [];
  const adopted: { key: string; eTag: string | undefined }[] = [];
  await inLanes(16, files, async (source) => {
    const { relativePath } = source;
    const target = objects.get(relativePath);
    if (!target) uploads.push({ relativePath, status: 'source-only', checksum: 'verified', source });
    else if (!(await isSame(source, target)))
      uploads.push({ relativePath, status: 'different', checksum: 'different', source, target });
    // Its upload had ended when the program was killed.
    else if (deployed.has(target.realName) && deployed.get(target.realName) === undefined)
      adopted.push({ key: target.realName, eTag: target.eTag });
  });
  // `deployed` was read earlier and lacks these ETags. That does not matter to `isOurs`, which
  // looks at objects without a local file, while adopted ones have one.
  if (adopted.length) records.noteUploaded(id, adopted);

  const known = new Set(files.map(({ relativePath }) => relativePath));
  const others = remote.items.filter(({ relativePath }) => !known.has(relativePath));
  // An object is deleted only if it still has the ETag that a deploy left. One edited since, or
  // whose upload was not seen to end, counts as foreign and stays.
  const isOurs = ({ realName, eTag }: SyncItem) => {
    const left = deployed.get(realName);
    return left !== undefined && isSameETag(left, eTag);
  };
  const gone = others.filter(isOurs);
  const plan = {
    id: randomUUID(),
    createdAt: Date.now(),
    owner: identity.currentOwner()!,
    environment,
    root,
    uploads: uploads.sort((one, other) => one.relativePath.localeCompare(other.relativePath)),
    gone,
  };
  plans.add(plan);
  // New files are left out, so they add no path to be fetched anew.
  const replaced = [...uploads.filter(({ target }) => target), ...gone];
  return {
    planId: plan.id,
    changes: [
      ...plan.uploads.map(({ relativePath: path, target, source }) => ({
        path,
        kind: target ? ('changed' as const) : ('new' as const),
        size: source!.size,
      })),
      ...gone.map(({ relativePath: path, size }) => ({ path, kind: 'gone' as const, size })),
    ],
    unchanged: files.length - uploads.length,
    hidden: hiddenIn(local.items),
    foreign: others.length - gone.length,
    paths: gatherPaths(environment, [
      ...records.stalePaths(id),
      ...replaced.flatMap(({ relativePath }) => visitorPaths(relativePath, startPage)),
    ]),
  };
}

/** The hidden file or folder that a path leads through, such as ".env" or ".git". Browsers need what is in ".well-known". */
function hiddenPart(path: string): string | undefined {
  // The result ends at the first hidden part: ".git/config" gives ".git", and "a/.env/b" gives
  // "a/.env".
  const parts = path.split('/');
  const index = parts.findIndex((part) => part.startsWith('.') && part !== '.well-known');
  return index < 0 ? undefined : parts.slice(0, index + 1).join('/');
}

/**
 * The set folds all files below one hidden folder into a single entry.
 */
const hiddenIn = (items: readonly SyncItem[]) => [
  ...new Set(items.flatMap(({ relativePath }) => hiddenPart(relativePath) ?? [])),
];
