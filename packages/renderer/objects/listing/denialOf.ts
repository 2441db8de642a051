import type { ObjectListing } from '@corvane/bridge/objects/browsing.ts';
import { RequestFailure } from '../../answers/answerOf.ts';
import { reasonOf } from '../../failures/index.ts';

/** What the server itself has said when it refused to list a folder. */
export function denialOf(refusal: Error): string {
  if (!(refusal instanceof RequestFailure)) return refusal.message;
  const { reply, code, message }: RequestFailure<ObjectListing> = refusal;
  return reasonOf({ message: reply.denial ?? message, code });
}
