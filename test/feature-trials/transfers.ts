import { setTimeout as sleep } from 'node:timers/promises';
import type {
  CrossProfileTransferJob,
  CrossProfileTransferRequest,
} from '@corvane/bridge/cross-profile/transferJob.ts';
import { bareETag } from '../../packages/main/s3/eTags.ts';
import type { GivenUp } from './ledger.ts';
import { describe, isIn, names, type Person, placeOf } from './person.ts';

/** Copies or moves a folder or some objects between accounts, or within one as the two panes do. */
export async function transfer(person: Person): Promise<string> {
  const { api, ledger, lots } = person;
  const [source, destination] = await person.pickRoute();
  const keys = lots.isDrawn(0.5) ? names.filter(() => lots.isDrawn(0.5)) : [];
  const operation = lots.pick(['copy', 'move'] as const);
  const conflictPolicy = lots.pick(['skip', 'overwrite', 'overwrite', 'newer', 'keep-both'] as const);
  const strategy = lots.pick(['auto', 'auto', 'relay'] as const);
  const request: CrossProfileTransferRequest = {
    ...{ operation, strategy, source, destination, options: { conflictPolicy } },
    ...(keys.length > 0 && { keys: keys.map((name) => source.prefix + name) }),
  };
  const route = `${conflictPolicy} ${operation} ${placeOf(source)} to ${placeOf(destination)} ${keys}`;
  const checked = await api.crossProfileTransferPreflight(request);
  if (!checked.success) return `cannot ${route}: ${describe(checked)}`;
  const { reviewedDestination } = checked;
  if (reviewedDestination) request.options = { ...request.options, reviewedDestination };
  const by = person.newId();
  const given = await allow(person, request, by);
  const reply = await api.crossProfileTransferStart(request);
  if (!reply.success) {
    given.keep();
    ledger.add({ spares: by });
  } else {
    const { id } = reply.job;
    ledger.handOver(by, id);
    void spareOnceBegun(person, id);
    if (operation === 'move') ledger.add({ links: [placeOf(source), placeOf(destination)], by: id });
  }
  return `${route}, without ${given}: ${describe(reply)}`;
}

/** For a program that was started anew: the one before was to do this for its transfers. */
export async function spareAllBegun(person: Person): Promise<void> {
  const listed = await person.api.crossProfileTransferList();
  for (const { id } of listed.success ? listed.jobs : []) void spareOnceBegun(person, id);
}

/** What is written at the destination after a transfer has begun, it does not replace. */
async function spareOnceBegun({ api, ledger }: Person, jobId: string): Promise<void> {
  let job: CrossProfileTransferJob | undefined;
  do {
    await sleep(100);
    const listed = await api.crossProfileTransferList();
    job = listed.success ? listed.jobs.find(({ id }) => id === jobId) : undefined;
  } while (job && !job.begunAt && !job.completedAt);
  // The storage tells the second of a change.
  if (job?.begunAt) await sleep(Date.parse(job.begunAt) + 1000 - Date.now());
  ledger.add({ spares: jobId });
}

/** Gives up what the transfer may replace: what was reviewed, or else what is there when it begins. */
async function allow({ ledger }: Person, request: CrossProfileTransferRequest, by: string): Promise<GivenUp> {
  const { source, destination, options = {} } = request;
  const place = placeOf(destination);
  const isOverwritten = options.conflictPolicy === 'overwrite' || options.conflictPolicy === 'newer';
  const { etags } = options.reviewedDestination ?? {};
  if (!isOverwritten || etags) {
    const reviewed = Object.entries(etags ?? {}).map(
      ([key, eTag]) => `${destination.accountId}:${key} ${bareETag(eTag)}`,
    );
    return await ledger.giveUp(({ at, eTag }) => reviewed.includes(`${at} ${eTag}`));
  }
  // Copies that are kept beside others have names of their own.
  const found = (await ledger.see()).filter(isIn(placeOf(source)));
  const there = found.map(({ at }) => at.slice(placeOf(source).length));
  const replaced = [...names, ...there].map((name) => place + name);
  ledger.add({ dooms: replaced, by });
  return await ledger.giveUp(isIn(...replaced));
}

/** Pauses, resumes or cancels a transfer, or retries what has failed. */
export async function directTransfer(person: Person): Promise<string> {
  const { api, ledger, lots } = person;
  const listed = await api.crossProfileTransferList();
  if (!listed.success || listed.jobs.length === 0) return '';
  for (const { id, status } of listed.jobs) {
    if (/^(completed|canceled|failed)/.test(status)) ledger.add({ parts: id });
  }
  const job = lots.pick(listed.jobs);
  const orders = [
    ...(['crossProfileTransferPause', 'crossProfileTransferResume', 'crossProfileTransferResume'] as const),
    ...(['crossProfileTransferCancel', 'crossProfileTransferRetryFailures'] as const),
  ];
  const order = lots.pick(orders);
  const reply = await api[order](job.id);
  return `${order} ${placeOf(job.source)} to ${placeOf(job.destination)}, ${job.status}: ${describe(reply)}`;
}
