import { coversEvent } from '@corvane/bridge/lambda/s3Events.ts';

/** The events that a template names: none that another one includes, as S3 refuses two rules for one event. */
export function exportedEvents(eventTypes: readonly string[] = []): string[] {
  const events = [...new Set(eventTypes)];
  const named = events.filter(
    (event) => !events.some((other) => other !== event && coversEvent(other, event)),
  );
  return named.length > 0 ? named : ['s3:ObjectCreated:*'];
}
