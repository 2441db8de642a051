import type {
  CrossProfileLocation,
  CrossProfileTransferJob,
} from '@corvane/bridge/cross-profile/transferJob.ts';
import type { LastingClient, NetworkOptions } from '../connections/index.ts';
import type { PartLimits } from '../s3/copying/copyParts.ts';
import type { MovedObject } from '../s3/places/movedObject.ts';
import type { TransferStep } from './transferItem.ts';

/** One end of a transfer, as its run reaches it. */
export interface Side {
  /** Sends the bucket's expected owner with each request, and waits for the network and for renewed keys. */
  readonly client: LastingClient;
  readonly location: CrossProfileLocation;
  /** What another thread has to know to reach its servers; nothing when that is as usual. */
  readonly networkOptions?: NetworkOptions | undefined;
}

/** What all objects of one run share. */
export interface TransferRun {
  readonly source: Side;
  readonly destination: Side;
  readonly job: Pick<
    CrossProfileTransferJob,
    'id' | 'firstJobId' | 'operation' | 'requestedStrategy' | 'source' | 'destination' | 'options' | 'begunAt'
  >;
  /** Becomes "relay" for all further objects when the destination's account may not read the source. */
  route: 'direct' | 'relay';
  readonly signal: AbortSignal;
  /** From which size on objects go in parts. Only tests need others than the usual ones. */
  readonly limits?: PartLimits | undefined;
  /** Hears of each object whose original is gone now; nobody does where the copy belongs to another account. */
  onMoved?(move: Pick<MovedObject, 'from' | 'to'>): void;
  /** Tells the user, of each thing once. */
  warn(text: string): void;
}

/** Whether the original of each verified copy is deleted. */
export function removesOriginals({
  operation,
  options,
}: Pick<CrossProfileTransferJob, 'operation' | 'options'>): boolean {
  return (
    operation === 'move' || (operation === 'migrate-bucket' && options.deleteSourceBucketWhenEmpty === true)
  );
}

/** Whether a transfer may take the place of what others have at the destination. */
export function replacesOthers({
  options: { conflictPolicy },
}: Pick<CrossProfileTransferJob, 'options'>): boolean {
  return conflictPolicy === 'overwrite' || conflictPolicy === 'newer';
}

/** Whether an object, or a version of it, is dealt with after this step. */
export function isLastStep(job: Parameters<typeof removesOriginals>[0], { s }: TransferStep): boolean {
  return s === 'skipped' || s === (removesOriginals(job) ? 'removed' : 'copied');
}
