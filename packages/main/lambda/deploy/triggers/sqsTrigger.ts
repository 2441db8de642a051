/*
 * Puts an SQS queue between the bucket and the function. prepareBufferQueue deals with messages
 * left from earlier, and wireSqsTrigger then readies the queues, routes the bucket to the buffer
 * queue and connects that queue to the function. Existing queues and mappings are updated in
 * place, and missing ones are created. Each write goes through run.change with an undo that
 * restores the former settings or deletes what was created.
 */
import type { EventSourceMappingConfiguration } from '@aws-sdk/client-lambda';
import type { QueueAttributeName } from '@aws-sdk/client-sqs';
import { hasCode } from '../../../errors/awsErrors.ts';
import type { NamedResource } from '../deployNames.ts';
import { failureQueueOf } from '../deployNames.ts';
import type { DeployRun, UndoAction } from '../deployRun.ts';
import { ifThere } from '../ifThere.ts';
import { PROPAGATION_RETRY_MS, withIamPropagationRetry, withRetries } from '../retries.ts';
import { chosenRoleOf } from '../steps/functionStep.ts';
import {
  bufferAttributes,
  deadLetterAttributes,
  findQueueUrl,
  inspectReusedBufferQueue,
  isCorvaneQueueForBucket,
  leftoverQueueNotice,
  mappingSettings,
} from './bufferQueue.ts';
import { routeNotifications } from './s3Trigger.ts';

/**
 * Looks at what a queue has kept, before the function is there again: a mapping that has outlived its function begins to read
 * for a new one of that name at once.
 */
export async function prepareBufferQueue(run: DeployRun, functionLive: boolean): Promise<void> {
  const { params, names, warnings } = run;
  const { sqs } = run.clients;
  const { name } = names.bufferQueue;
  const queueUrl = await findQueueUrl(sqs, name);
  // A queue that fails the ownership check is left alone here; ensureQueue later stops the deploy
  // because of it.
  if (!queueUrl || !(await isCorvaneQueueForBucket(sqs, queueUrl, params.bucketName))) return;
  const state = await inspectReusedBufferQueue(run.clients, names, { queueUrl, functionLive });
  if (!state.leftover) return;
  const notice = leftoverQueueNotice(name, state.approximateMessages);
  // This is asked before the purge setting, so even purgeLeftoverQueue: true does not delete
  // messages that another consumer may be reading.
  if (state.otherConsumer) {
    const inFlight = state.inFlightMessages.toLocaleString('en');
    warnings.push(
      `${notice}: not purged, because something may still be reading this queue (${inFlight} messages in flight).`,
    );
  } else if (params.sqs?.purgeLeftoverQueue === true) {
    // SQS refuses a second purge of a queue within 60 seconds. The error goes by two codes,
    // depending on the protocol the client speaks.
    await sqs.purgeQueue({ QueueUrl: queueUrl }).catch((error) => {
      if (!hasCode(error, 'PurgeQueueInProgress', 'AWS.SimpleQueueService.PurgeQueueInProgress')) throw error;
      throw new Error(
        `Queue ${name} was purged less than a minute ago and SQS allows one purge per minute. Deploy again in a minute.`,
      );
    });
    run.log(`Purged ${name} before deploying`);
    warnings.push(`${notice}: purged before the function started reading it.`);
  } else {
    warnings.push(`${notice}: not purged, so the new function processes them.`);
  }
}

/** Lets the bucket fill a queue, and the function read it. */
export async function wireSqsTrigger(run: DeployRun): Promise<void> {
  const { params, names, triggerResources } = run;
  const { bufferQueue, deadLetterQueue } = names;
  run.step('trigger', 'in_progress', 'Creating SQS buffer queue...');
  run.step('permission', 'skipped', 'SQS delivery uses the execution role, no resource policy needed');
  // A failure queue named in the settings takes the place of the dead-letter queue. Otherwise that
  // queue is made first, so that it exists before the buffer queue gets its attributes.
  if (!failureQueueOf(params)) {
    triggerResources.deadLetterQueueUrl = await ensureQueue(run, deadLetterQueue, deadLetterAttributes);
    run.log(`Dead-letter queue ${deadLetterQueue.name} ready`);
  }
  triggerResources.queueUrl = await ensureQueue(run, bufferQueue, bufferAttributes(params, names));
  triggerResources.queueArn = bufferQueue.arn;
  run.log(`Buffer queue ${bufferQueue.name} ready`);

  // Before the bucket fills it.
  const { ownMapping } = await inspectReusedBufferQueue(run.clients, names, {
    queueUrl: triggerResources.queueUrl,
    functionLive: true,
  });
  // S3 checks the destination when the notification is saved, so the queue and its attributes must
  // be in place by now.
  await routeNotifications(run);
  triggerResources.notificationId = names.notificationId;
  run.log('Bucket sends events to the queue');

  // Lambda refuses a second mapping between the same queue and function, so one that is there has
  // to be updated.
  if (ownMapping) await updateMapping(run, ownMapping);
  else await createMapping(run);
}

/** Makes a queue, or gives the one that Corvane has made for this bucket its settings. */
async function ensureQueue(
  run: DeployRun,
  { name: QueueName }: NamedResource,
  Attributes: Record<string, string>,
): Promise<string> {
  const { sqs } = run.clients;
  const { bucketName } = run.params;
  const queueUrl = await findQueueUrl(sqs, QueueName);
  if (queueUrl) {
    // Without this check the deploy would overwrite the attributes of a queue that belongs to
    // something else.
    if (!(await isCorvaneQueueForBucket(sqs, queueUrl, bucketName))) {
      throw new Error(
        `SQS queue ${QueueName} already exists and was not created by Corvane for ${bucketName}. Delete it or rename the function.`,
      );
    }
    // Reads just the attributes about to be written, so the undo does not touch others that may
    // have changed meanwhile.
    const AttributeNames = Object.keys(Attributes) as QueueAttributeName[];
    const { Attributes: before } = await sqs.getQueueAttributes({ QueueUrl: queueUrl, AttributeNames });
    await run.change({
      send: () => sqs.setQueueAttributes({ QueueUrl: queueUrl, Attributes }),
      undo: () =>
        ofQueue(queueUrl, `restore attributes of queue ${QueueName}`, async () => {
          if (before) await sqs.setQueueAttributes({ QueueUrl: queueUrl, Attributes: before });
        }),
    });
    run.log(`Reusing queue ${QueueName}`);
    return queueUrl;
  }

  const tags = { CreatedBy: 'Corvane', S3Bucket: bucketName };
  // Looks the queue up by name and applies the ownership check again, so that the undo cannot
  // delete a foreign queue of the same name.
  const find = async () => {
    const found = await findQueueUrl(sqs, QueueName);
    return found && (await isCorvaneQueueForBucket(sqs, found, bucketName)) ? { QueueUrl: found } : undefined;
  };
  const { QueueUrl } = await run.change<{ QueueUrl?: string | undefined }>({
    send: () =>
      withRetries(run, PROPAGATION_RETRY_MS, () => sqs.createQueue({ QueueName, Attributes, tags }), {
        // Other errors are not worth a retry, as waiting helps only with a name that was freed too
        // recently.
        isWorthIt: (error) =>
          hasCode(error, 'QueueDeletedRecently', 'AWS.SimpleQueueService.QueueDeletedRecently'),
        told: (count) =>
          `Waiting for SQS, which takes the name of a deleted queue again after a minute (retry ${count})...`,
      }),
    find,
    undo: (created) =>
      ofQueue(created?.QueueUrl ?? QueueName, `delete queue ${QueueName}`, async () => {
        // Where the result of the creation is not at hand, the queue is looked up, as it may exist
        // all the same. If none is found, there is nothing to delete.
        const found = created ?? (await find());
        if (found?.QueueUrl) await ifThere(sqs.deleteQueue({ QueueUrl: found.QueueUrl }));
      }),
  });
  return QueueUrl!;
}

async function updateMapping(run: DeployRun, before: EventSourceMappingConfiguration): Promise<void> {
  const { lambda } = run.clients;
  // The source of a mapping cannot be changed, so its ARN is kept out of the update. The window
  // defaults to 0 because Lambda leaves omitted fields as they are: a mapping with a window of 5
  // would otherwise keep it when the settings name none.
  const {
    EventSourceArn,
    MaximumBatchingWindowInSeconds = 0,
    ...settings
  } = mappingSettings(run.params, run.names);
  const { UUID } = before;
  // The empty list clears response types that the update may have set. Enabled is derived from the
  // old state: 'Disabled' and 'Disabling' give false, while 'Enabled' or a missing state gives
  // true.
  const restore = () =>
    lambda.updateEventSourceMapping({
      UUID,
      FunctionName: before.FunctionArn,
      BatchSize: before.BatchSize,
      MaximumBatchingWindowInSeconds: before.MaximumBatchingWindowInSeconds,
      FunctionResponseTypes: before.FunctionResponseTypes ?? [],
      Enabled: !['Disabled', 'Disabling'].includes(before.State ?? ''),
    });
  await run.change({
    // Lambda checks the execution role's access to the queue, and a fresh role or policy takes a
    // while to be seen everywhere.
    send: () =>
      withIamPropagationRetry(run, chosenRoleOf(run), () =>
        lambda.updateEventSourceMapping({ UUID, MaximumBatchingWindowInSeconds, ...settings }),
      ),
    undo: () => ofMapping(UUID!, 'restore event source mapping', restore),
  });
  run.triggerResources.eventSourceMappingId = UUID!;
  run.step('trigger', 'completed', 'Queue → function mapping updated');
}

async function createMapping(run: DeployRun): Promise<void> {
  const { lambda } = run.clients;
  const settings = mappingSettings(run.params, run.names);
  const find = async () => {
    const { EventSourceArn, FunctionName } = settings;
    const { EventSourceMappings = [] } = await lambda.listEventSourceMappings({
      EventSourceArn,
      FunctionName,
    });
    // A mapping that is being deleted still shows up in the list, but must not be taken for the
    // one created here.
    return EventSourceMappings.find(({ State }) => State !== 'Deleting');
  };
  const { UUID } = await run.change<EventSourceMappingConfiguration>({
    send: () =>
      withIamPropagationRetry(run, chosenRoleOf(run), () => lambda.createEventSourceMapping(settings)),
    find,
    // Without a UUID the undo is labelled with the queue's ARN, and the mapping is looked up when
    // the undo runs.
    undo: (created) =>
      ofMapping(created?.UUID ?? settings.EventSourceArn, 'delete event source mapping', async () => {
        const found = created ?? (await find());
        if (found?.UUID) await ifThere(lambda.deleteEventSourceMapping({ UUID: found.UUID }));
      }),
  });
  if (UUID) run.triggerResources.eventSourceMappingId = UUID;
  run.step('trigger', 'completed', 'Queue → function mapping enabled');
}

function ofQueue(identifier: string, label: string, undo: UndoAction['run']): UndoAction {
  return { label, type: 'queue', identifier, run: undo };
}

function ofMapping(identifier: string, label: string, undo: UndoAction['run']): UndoAction {
  return { label, type: 'event-source-mapping', identifier, run: undo };
}
