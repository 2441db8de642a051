/*
 * Looks up which functions read the given queues, through Lambda's event source mappings. The
 * queues are asked about at the same time, and each gets its own entry in the map, with a warning
 * where the list is cut short or couldn't be read.
 */
import type { BucketEventRoute, RouteConsumer } from '@corvane/bridge/lambda/eventRoutes.ts';
import type { HeldAws } from '../../holdAws.ts';
import { errorText } from './errorText.ts';

/**
 * Bounds the calls for one queue. What lies beyond is not fetched but mentioned in a warning.
 */
const MAX_MAPPING_PAGES = 3;

interface QueueReaders {
  found: Pick<BucketEventRoute, 'consumers' | 'consumersUnknown'>;
  warning?: string;
}

/** Finds the functions that read queues, by the queues' ARNs. */
export async function findQueueConsumers(
  queueArns: readonly string[],
  bucketRegion: string,
  aws: HeldAws,
): Promise<Map<string, QueueReaders>> {
  const found = queueArns.map(async (queueArn): Promise<[string, QueueReaders]> => {
    const queue = queueArn.split(':').at(-1);
    try {
      // An ARN such as arn:aws:sqs:us-east-1:…:uploads gives the region 'us-east-1' and, above,
      // the name 'uploads'. Without a region in it, the bucket's is used.
      const { consumers, isCut } = await readConsumers(queueArn, queueArn.split(':')[3] || bucketRegion, aws);
      const warning = `Queue ${queue} has more event source mappings than were checked; some functions reading it may not be shown.`;
      return [queueArn, { found: { consumers }, ...(isCut && { warning }) }];
    } catch (error) {
      const warning = `Couldn't list the functions reading queue ${queue}: ${errorText(error)}`;
      // A failure becomes an entry like the others, since a rejection would make Promise.all lose
      // the results of the remaining queues. consumersUnknown sets it apart from a queue that
      // nobody reads.
      return [queueArn, { found: { consumers: [], consumersUnknown: true }, warning }];
    }
  });
  return new Map(await Promise.all(found));
}

async function readConsumers(EventSourceArn: string, region: string, aws: HeldAws) {
  const lambda = await aws.lambda(region);
  const consumers: RouteConsumer[] = [];
  let Marker: string | undefined;
  for (let page = 0; page < MAX_MAPPING_PAGES; page++) {
    const { EventSourceMappings = [], NextMarker } = await lambda.listEventSourceMappings({
      EventSourceArn,
      Marker,
    });
    for (const { FunctionArn: arn, State: state } of EventSourceMappings)
      if (arn) consumers.push({ arn, kind: 'lambda', state });
    Marker = NextMarker;
    if (!Marker) break;
  }
  // A marker left over after the last page allowed means that there are more mappings. When the
  // loop ends early, the marker is empty.
  return { consumers, isCut: !!Marker };
}
