import type { Failure } from '@corvane/bridge/failure.ts';
import { messageOf } from '../../../answers/messageOf.ts';

/** Asks one source of transfers; whatever goes wrong is an answer with the source's name. */
export async function loadTransferStatus<Reply>(
  ask: (() => Promise<Reply>) | undefined,
  name: string,
): Promise<Reply | Failure> {
  if (!ask) return { success: false, error: `${name} is unavailable` };
  try {
    return await ask();
  } catch (error) {
    return { success: false, error: `${name}: ${messageOf(error, 'could not load status')}` };
  }
}
