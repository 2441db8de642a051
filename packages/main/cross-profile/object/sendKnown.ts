import { extractAwsErrorCode, httpStatusOf, isNotImplemented } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { incompleteCopy } from '../../s3/copying/copyErrors.ts';
import type { ObjectHead } from '../../s3/findObject.ts';
import { removesOriginals, type TransferRun } from '../transferRun.ts';
import type { Carriage } from './carriage.ts';
import { type CopyHeaders, headersOf } from './headers.ts';
import { sharedBy } from './sharedByRun.ts';

/** What not every server knows of an object. */
interface Extra {
  fields: (keyof CopyHeaders)[];
  /** How a server names it that refuses it. Ceph says no more than a code. */
  isNamed: RegExp;
  /** What the copy is without then. */
  nameOf(headers: CopyHeaders): string;
  /** Its original would be lost with it. */
  isPrecious: boolean;
  /** AWS knows it everywhere. */
  isAtAws?: boolean;
}

/** In the order in which they are tried without, where a server does not say what it does not know. */
const extras: Extra[] = [
  {
    fields: ['StorageClass'],
    isNamed: /storage-?class|^InvalidArgument $/i,
    nameOf: ({ StorageClass }) => `the storage class ${StorageClass}`,
    isPrecious: false,
  },
  {
    fields: ['WebsiteRedirectLocation'],
    isNamed: /website-redirect/i,
    nameOf: () => 'website redirects',
    isPrecious: true,
    isAtAws: true,
  },
  {
    fields: ['ObjectLockMode', 'ObjectLockRetainUntilDate', 'ObjectLockLegalHoldStatus'],
    isNamed: /missing object ?lock|x-amz-object-lock|^InvalidRequest $/i,
    nameOf: () => 'Object Lock',
    isPrecious: true,
  },
  {
    // Whether the copy really lacks them is seen when it is there.
    fields: ['Tagging'],
    isNamed: /tagging/i,
    nameOf: () => 'x-amz-tagging',
    isPrecious: false,
    isAtAws: true,
  },
];

/**
 * Sends a copy, and again without what the destination does not know. All later copies of the run are then sent without it at
 * once. An object that is to move stays where it is if something of it would be lost.
 */
export async function sendKnown(
  { run }: Carriage,
  headers: CopyHeaders,
  send: (known: CopyHeaders) => Promise<void>,
): Promise<void> {
  const { lacking } = sharedBy(run);
  const { isCustomEndpoint } = run.destination.client.config;
  const carried = extras.filter(
    ({ fields, isAtAws }) =>
      (isCustomEndpoint || !isAtAws) && fields.some((field) => headers[field] !== undefined),
  );
  const nameOf = (extra: Extra) => extra.nameOf(headers);
  const without = new Set(carried.filter((extra) => lacking.has(nameOf(extra))));
  for (;;) {
    const lost = removesOriginals(run.job) && [...without].find(({ isPrecious }) => isPrecious);
    if (lost) {
      lacking.add(nameOf(lost));
      throw incompleteCopy(`${nameOf(lost)}, which the destination does not know`);
    }
    try {
      await send(leaveOut(headers, [...without]));
      break;
    } catch (error) {
      const refused = findRefused(
        error,
        carried.filter((extra) => !without.has(extra)),
      );
      if (!refused) throw error;
      without.add(refused);
    }
  }
  for (const extra of without) {
    lacking.add(nameOf(extra));
    if (!extra.fields.includes('Tagging')) warnOf(run, nameOf(extra));
  }
}

/**
 * Looks at what nobody would want to lose: some servers take it without a word, and keep nothing of it. Answers what is missing
 * of a copy that is to replace its original.
 */
export function findIgnored(carriage: Carriage, copy: ObjectHead): string | undefined {
  const { run } = carriage;
  const headers = headersOf(carriage);
  const ignored = extras.find(
    ({ fields, isPrecious }) =>
      isPrecious && fields.some((field) => headers[field] && !copy[field as keyof ObjectHead]),
  );
  if (!ignored) return undefined;
  const name = ignored.nameOf(headers);
  sharedBy(run).lacking.add(name);
  if (removesOriginals(run.job)) return `${name}, which the destination does not know`;
  warnOf(run, name);
  return undefined;
}

function warnOf(run: TransferRun, name: string): void {
  run.warn(`The destination does not know ${name}: objects arrive without.`);
}

function findRefused(error: unknown, sent: Extra[]): Extra | undefined {
  const said = `${extractAwsErrorCode(error)} ${messageOf(error)}`;
  const isRefusal = isNotImplemented(error) || httpStatusOf(error) === 400;
  const named = isRefusal ? sent.find(({ isNamed }) => isNamed.test(said)) : undefined;
  return named ?? (isNotImplemented(error) ? sent[0] : undefined);
}

function leaveOut(headers: CopyHeaders, without: Extra[]): CopyHeaders {
  const fields: string[] = without.flatMap((extra) => extra.fields);
  return Object.fromEntries(Object.entries(headers).filter(([name]) => !fields.includes(name)));
}
