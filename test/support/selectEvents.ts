import { EventStreamCodec } from '@smithy/core/event-streams';

const codec = new EventStreamCodec(
  (bytes) => Buffer.from(bytes as Uint8Array).toString(),
  (text) => Buffer.from(text),
);

function message(headers: Record<string, string>, body: Uint8Array = Buffer.alloc(0)): Uint8Array {
  const typed = Object.entries(headers).map(([name, value]) => [`:${name}`, { type: 'string', value }]);
  return codec.encode({ headers: Object.fromEntries(typed), body });
}

/** An event of the answer to SelectObjectContent, as it goes over the line. */
export function selectEvent(type: 'Records' | 'Cont' | 'End', body?: Uint8Array): Uint8Array {
  return message({ 'message-type': 'event', 'event-type': type }, body);
}

/** Ends such an answer, which has begun already, with an error. */
export function selectError(code: string, text: string): Uint8Array {
  return message({ 'message-type': 'error', 'error-code': code, 'error-message': text });
}
