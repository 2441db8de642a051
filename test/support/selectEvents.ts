import { EventStreamCodec } from '@smithy/core/event-streams';

const codec = new EventStreamCodec(
  (bytes) => Buffer.from(bytes as Uint8Array).toString(),
  (text) => Buffer.from(text),
);

/** An event of the answer to SelectObjectContent, as it goes over the line. */
export function selectEvent(
  type: 'Records' | 'Cont' | 'End',
  body: Uint8Array = Buffer.alloc(0),
): Uint8Array {
  const text = (value: string) => ({ type: 'string' as const, value });
  return codec.encode({ headers: { ':message-type': text('event'), ':event-type': text(type) }, body });
}
