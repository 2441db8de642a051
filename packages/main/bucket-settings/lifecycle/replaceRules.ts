import { randomUUID } from 'node:crypto';
import type { LifecycleRule } from '@aws-sdk/client-s3';
import { uninterrupted } from '../../connections/index.ts';
import { extractAwsErrorCode } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { inTurn } from '../../s3/settings/inTurn.ts';
import { mustReplace } from '../../s3/settings/mustReplace.ts';
import { haveSameRules } from './haveSameRules.ts';
import {
  type LifecycleBucket,
  type LifecycleConfiguration,
  readLifecycle,
  writeLifecycle,
} from './lifecycleConfiguration.ts';

/**
 * Gives a bucket `rules` in place of those that the user has `seen`. Without any, its whole lifecycle configuration goes.
 * `others` replace what else belongs to it.
 */
export async function replaceRules(
  bucket: LifecycleBucket,
  seen: LifecycleRule[],
  rules?: LifecycleRule[],
  others?: Pick<LifecycleConfiguration, 'smallestObjects'>,
): Promise<void> {
  const isToBeWritten = (found: LifecycleConfiguration | undefined) =>
    mustReplace('lifecycle rules', { found: rulesOf(found), seen, wanted: rules ?? [] }, haveSameRules);

  await inTurn('lifecycle', bucket, async () => {
    const before = await readLifecycle(bucket);
    if (!isToBeWritten(before)) return;
    if (rules && before?.unknownPart)
      throw codedError(
        'UnknownRule',
        `A lifecycle rule of this bucket has a part that Corvane does not know: "${before.unknownPart}". It would be lost, and the rule might delete more than it should. Nothing was saved. Use the server's own tools to change the rules.`,
      );
    const wanted = rules && { ...before, ...others, rules };
    const held = bucket.client();
    if (held.config.isCustomEndpoint)
      // Also once somebody else signs in: what has been begun is ended with the same keys.
      await uninterrupted(() => writeOrPutBack({ ...bucket, client: () => held }, before, wanted));
    else await writeLifecycle(bucket, wanted, async () => isToBeWritten(await readLifecycle(bucket)));
  });
}

/**
 * Servers other than AWS may take a rule and forget conditions that they do not know: what was to delete large files then
 * deletes all. So they are asked what they have kept, and get the earlier rules again where that is something else.
 */
async function writeOrPutBack(
  bucket: LifecycleBucket,
  before: LifecycleConfiguration | undefined,
  wanted: LifecycleConfiguration | undefined,
): Promise<void> {
  // By their ids, the rules are known again whatever has become of them.
  const named = wanted && {
    ...wanted,
    rules: wanted.rules.map((rule) => ({ ...rule, ID: rule.ID || randomUUID() })),
  };
  try {
    await writeOver(bucket, before, named);
  } catch (error) {
    // Nothing where that cannot be told: the rules may be dangerous.
    const found = await readLifecycle(bucket).then(rulesOf, () => undefined);
    // What was refused has changed nothing, and what somebody else has written stays.
    if (found && (haveSameRules(found, rulesOf(before)) || !areSpoilt(found, rulesOf(named)))) throw error;
    const outcome = await writeOver(bucket, named, before).then(
      () => 'The earlier lifecycle rules were put back.',
      (failure) =>
        `Check the lifecycle rules of this bucket now: they may delete more than they should, and the earlier ones could not be put back (${messageOf(failure)}).`,
    );
    throw codedError(extractAwsErrorCode(error), `${outcome} ${messageOf(error)}`);
  }
}

async function writeOver(
  bucket: LifecycleBucket,
  before: LifecycleConfiguration | undefined,
  wanted: LifecycleConfiguration | undefined,
): Promise<void> {
  const [seen, sent] = [rulesOf(before), rulesOf(wanted)];
  await writeLifecycle(bucket, wanted, async () => {
    const found = rulesOf(await readLifecycle(bucket));
    mustReplace('lifecycle rules', { found, seen, wanted: sent }, haveSameIds);
  });
}

const rulesOf = (configuration: LifecycleConfiguration | undefined) => configuration?.rules ?? [];

/** Whether a server has made something else of rules that it was sent. Where it has others too, somebody else was there. */
function areSpoilt(found: LifecycleRule[], sent: LifecycleRule[]): boolean {
  const ids = new Set(found.map(({ ID }) => ID));
  const taken = sent.filter(({ ID }) => ids.has(ID));
  return haveSameIds(found, taken) && !haveSameRules(found, taken);
}

function haveSameIds(some: LifecycleRule[], others: LifecycleRule[]): boolean {
  const ids = new Set(some.map(({ ID }) => ID));
  return some.length === others.length && others.every(({ ID }) => ids.has(ID));
}
