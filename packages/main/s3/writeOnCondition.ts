import { HeadObjectCommand, type HeadObjectCommandOutput, type S3Client } from '@aws-sdk/client-s3';
import {
  httpStatusOf,
  isAccessDenied,
  isMissing,
  isNotImplemented,
  isPreconditionFailedError,
  refusesCondition,
} from '../errors/awsErrors.ts';
import { codedError } from '../errors/codedError.ts';
import { bareETag } from './eTags.ts';
import { hasOwnVersion } from './versioning.ts';

/** What must hold of the object that a write would replace. */
export interface WriteCondition {
  /** The object still has this ETag. */
  IfMatch?: string | undefined;
  /** There is none. */
  IfNoneMatch?: '*' | undefined;
}

/** For a write that may replace just what was found at its place, or nothing where nothing was. */
export function conditionToReplace(found: { ETag?: string | undefined } | undefined): WriteCondition {
  return found ? { IfMatch: found.ETag } : { IfNoneMatch: '*' };
}

export interface ObjectPlace {
  client: S3Client;
  bucketName: string;
  key: string;
}

/** What a look has found; `unseen` for those who may not look. */
type Sight = 'plain' | 'versioned' | 'unseen';

/** How many forms of a condition a server refuses even when it holds. Where versions are kept, that differs between objects. */
type Refusals = Map<Sight, number>;

/** What servers have refused, each bucket apart: the others may know all conditions. */
export class RefusedConditions {
  readonly #ofClients = new WeakMap<S3Client, Map<string, Refusals>>();

  of({ client, bucketName }: ObjectPlace, { IfMatch }: WriteCondition): Refusals {
    const all = this.#ofClients.get(client) ?? new Map<string, Refusals>();
    this.#ofClients.set(client, all);
    const name = `${IfMatch ? 'IfMatch' : 'IfNoneMatch'} ${bucketName}`;
    const refusals: Refusals = all.get(name) ?? new Map();
    all.set(name, refusals);
    return refusals;
  }
}

/**
 * Writes an object on a condition. Servers other than AWS may refuse to know it in any form: there the object is looked at right
 * before. Who sends much with each write keeps what was refused, so that nothing is sent twice then.
 */
export async function writeOnCondition<Result>(
  place: ObjectPlace,
  condition: WriteCondition,
  write: (condition: WriteCondition) => Promise<Result>,
  refused = new RefusedConditions(),
): Promise<Result> {
  const isAsked = condition.IfMatch || condition.IfNoneMatch;
  if (!isAsked || !place.client.config.isCustomEndpoint) return await write(condition);
  const forms = formsOf(condition);
  const refusals = refused.of(place, condition);
  let sight = refusals.size > 0 ? await look(place, condition) : undefined;
  let form = (sight && refusals.get(sight)) ?? 0;
  let isLasting = true;
  for (;;) {
    const asked = forms[form];
    try {
      const result = await write(asked ?? {});
      if (sight && isLasting) refusals.set(sight, form);
      return result;
    } catch (error) {
      // A server may not take the second form for an ETag.
      const hasFailed = isPreconditionFailedError(error) || (form > 0 && httpStatusOf(error) === 400);
      if (!asked || !(hasFailed || refusesCondition(error))) throw error;
      sight = await look(place, condition);
      if (hasFailed && sight === 'unseen') throw error;
      form = hasFailed ? form + 1 : forms.length;
      // Whether a key is free, Ceph only mistakes for deleted ones: about others it is asked again.
      if (hasFailed && condition.IfNoneMatch) isLasting = false;
    }
  }
}

/** Ceph finds an ETag only without its quotes, and none in buckets that keep versions. */
function formsOf(condition: WriteCondition): WriteCondition[] {
  const bare = bareETag(condition.IfMatch);
  return bare && bare !== condition.IfMatch ? [condition, { IfMatch: bare }] : [condition];
}

/** Looks at the object, and fails as S3 does when the condition does not hold. Answers false to those who may not look. */
export async function checkCondition(place: ObjectPlace, condition: WriteCondition): Promise<boolean> {
  return (await look(place, condition)) !== 'unseen';
}

async function look(
  { client, bucketName, key }: ObjectPlace,
  { IfMatch, IfNoneMatch }: WriteCondition,
): Promise<Sight> {
  let object: HeadObjectCommandOutput | undefined;
  try {
    object = await client.send(new HeadObjectCommand({ Bucket: bucketName, Key: key }));
  } catch (error) {
    if (isAccessDenied(error) || isNotImplemented(error)) return 'unseen';
    if (!isMissing(error)) throw error;
  }
  if (IfNoneMatch ? object : object?.ETag !== IfMatch)
    throw codedError('PreconditionFailed', 'The object is not as expected.');
  return object && hasOwnVersion(object) ? 'versioned' : 'plain';
}
