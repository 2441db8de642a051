import type { FileHandle } from 'node:fs/promises';
import type { Readable } from 'node:stream';
import { withTransientRetry } from '../../async/transientRetry.ts';
import { ConnectionMemory } from './connectionMemory.ts';
import type { MultipartUploadAddress } from './listParts.ts';
import { type PartPlan, partLength, partStart } from './partPlan.ts';
import { sendPart } from './sendPart.ts';
import type { MultipartTransferController } from './transferController.ts';

interface PartsToSend {
  address: MultipartUploadAddress;
  file: FileHandle;
  plan: PartPlan;
  /** The numbers of the parts, in the order in which they go. */
  missing: readonly number[];
  /** How many parts are under way at once. */
  queueSize: number;
  controller: MultipartTransferController;
  transformBody?: ((body: Readable) => Readable) | undefined;
  /** The checksum to send with a part, if any. */
  checksumOf(number: number): string | undefined;
  /** Bytes on their way, of parts that have not arrived whole. They can become fewer. */
  onProgress(inFlight: number): void;
  onSent(number: number, eTag: string): void;
  onOffline?: (() => void) | undefined;
  longestStandstill: number;
}

/**
 * Sends parts of a file. After the first that fails for good no new one is begun, and the failure is thrown once
 * none is under way any more, so that the upload can be gone on with or thrown away.
 */
export async function sendParts(parts: PartsToSend): Promise<void> {
  const { missing, queueSize, controller } = parts;
  const inFlight = new Map<number, number>();
  const failures: unknown[] = [];
  let next = 0;

  const multipartPartWorker = async () => {
    let memory = new ConnectionMemory();
    const report = () => parts.onProgress(inFlight.values().reduce((sum, bytes) => sum + bytes, 0));
    const send = async (number: number) => {
      const onBytes = (length: number) => {
        inFlight.set(number, (inFlight.get(number) ?? 0) + length);
        report();
      };
      try {
        return await sendPart({
          ...parts,
          number,
          crc32: parts.checksumOf(number),
          start: partStart(parts.plan, number),
          length: partLength(parts.plan, number),
          memory,
          onBytes,
        });
      } catch (error) {
        // The old memory may still be in use.
        memory = new ConnectionMemory();
        throw error;
      } finally {
        inFlight.delete(number);
      }
    };
    while (!failures.length && next < missing.length) {
      controller.throwIfStopped();
      const number = missing[next++]!;
      const { signal } = controller;
      const eTag = await withTransientRetry(() => send(number), { signal, onOffline: parts.onOffline });
      parts.onSent(number, eTag);
      report();
    }
    memory.release();
  };

  const count = Math.max(1, Math.min(queueSize, missing.length));
  const workers = Array.from({ length: count }, multipartPartWorker);
  await Promise.all(workers.map((worker) => worker.catch((error) => failures.push(error))));
  controller.throwIfStopped();
  if (failures.length) throw failures[0];
}
