/*
 * Builds the plan from which a deployed Lambda function can be changed and deployed again. The
 * target is inspected first, which yields the download location, the trigger and the details; the
 * last two are then filled up from the role's inline policy and the queue's redrive policy. Last
 * the package is downloaded, and the plan gets either editable source or a reference to the
 * stashed zip. An error on the way ends it without a plan.
 */
import type { SQS } from '@aws-sdk/client-sqs';
import type { RedeployPlan } from '@corvane/bridge/lambda/redeploy.ts';
import { triggerResourceName } from '@corvane/bridge/lambda/triggerResourceName.ts';
import { fieldsOf } from '../../requests/isRecord.ts';
import type { PackageStash } from '../deploy/packageStash.ts';
import { readRole } from '../deploy/roleOfDeploy.ts';
import { downloadPackage } from '../downloadPackage.ts';
import type { HeldAws } from '../holdAws.ts';
import { readZipEntries } from '../inspection/readZipEntries.ts';
import { MAX_DIRECT_ZIP_BYTES } from '../packaging/packFolder.ts';
import { classifyRedeployPackage, redeployEntriesToDecode } from './classifyRedeployPackage.ts';
import { inspectRedeployTarget, type RedeployTarget } from './inspectRedeployTarget.ts';
import { RedeployRefusal } from './refusal.ts';
import { rightsOfPolicy } from './rightsOfPolicy.ts';

/** Fetches a function with all that the builder needs to change it and bring it back. */
export async function prepareRedeploy(
  aws: HeldAws,
  target: RedeployTarget,
  stash: PackageStash,
): Promise<RedeployPlan> {
  const { location, trigger, details } = await inspectRedeployTarget(aws, target);
  const { functionName } = details;
  if (details.roleMode === 'create' && details.role) {
    // IAM takes a role's name, not its ARN or path, so arn:aws:iam::123456789012:role/team/worker
    // is cut down to worker.
    const { inlinePolicy } = await readRole(await aws.iam(), details.role.split('/').at(-1)!);
    if (inlinePolicy) details.rights = rightsOfPolicy(inlinePolicy);
  }
  if (!location) {
    throw new RedeployRefusal(`Lambda did not return a download location for ${functionName}'s package.`);
  }
  if (trigger.mode === 'sqs') {
    // A queue that cannot be looked up rejects here and fails the whole load.
    const failureDestinationArn = await findDeadLetterQueue(await aws.sqs(), functionName);
    if (failureDestinationArn) Object.assign(trigger, { failureDestinationArn });
  }
  const zip = await downloadPackage(await aws.lambda(), location, {
    refusal: (status) => `Could not download the function package (${status}).`,
    limit: {
      bytes: MAX_DIRECT_ZIP_BYTES,
      otherwise: 'The function package is larger than Lambda Builder can upload directly.',
    },
  });
  const entries = readZipEntries(zip, (files) => redeployEntriesToDecode(details, files));
  const read = classifyRedeployPackage(details, entries);
  // Source goes back as text and needs no stash. Otherwise the downloaded zip is kept, so that the
  // next deployment can upload the same bytes.
  if ('source' in read) return { details, trigger, ...read };
  return { details, trigger, package: { ...stash.stashRedeployPackage(functionName, zip), ...read.package } };
}

/** Where the function's queue sends what has failed, unless that is the queue that Corvane makes for it. */
async function findDeadLetterQueue(sqs: SQS, functionName: string): Promise<string | undefined> {
  const { QueueUrl } = await sqs.getQueueUrl({
    QueueName: triggerResourceName(functionName, 's3-events', 80),
  });
  const { Attributes } = await sqs.getQueueAttributes({ QueueUrl, AttributeNames: ['RedrivePolicy'] });
  const { deadLetterTargetArn: arn } = parse(Attributes?.RedrivePolicy);
  if (typeof arn !== 'string') return undefined;
  // The leading colon makes the whole queue name count, so a queue whose name merely ends the same
  // way is still reported.
  return arn.endsWith(`:${triggerResourceName(functionName, 's3-dlq', 80)}`) ? undefined : arn;
}

/**
 * A queue without a redrive policy and one with unreadable JSON both give an empty record, hence
 * no ARN.
 */
function parse(text = '{}'): Record<string, unknown> {
  try {
    return fieldsOf(JSON.parse(text));
  } catch {
    return {};
  }
}
