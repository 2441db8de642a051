import type { Requests } from '@corvane/bridge/declare.ts';
import type { RequestEvent } from '@corvane/shell';
import type { Handler, Handlers } from './bridge.ts';
import { isRecord } from './isRecord.ts';

/** What may stand in the log: no link, no label of one, and nothing that users write into objects. */
const loggedFields = [
  'bucketName',
  'region',
  'prefix',
  'key',
  'versionId',
  'sourceKey',
  'destinationKey',
  'folderKey',
  'folderPrefix',
  'forceEmpty',
];

/** What replies tell of failures. */
interface Outcome {
  success: boolean;
  error?: string;
  code?: string;
  /** What single objects have failed with, when only parts were refused. */
  errors?: { message?: string; code?: string }[];
  failed?: { error: string; code: string }[] | number;
}

/** Writes to the log what is asked and what fails, and hands on a record whatever the window has sent. */
export function logged<Topic extends Requests>(handlers: Handlers<Topic>): Handlers<Topic> {
  const entries = Object.entries<Handler<never, unknown>>(handlers).map(([name, handler]) => [
    name,
    async (input: unknown, event: RequestEvent) => {
      console.log(`[IPC ${name}] ${JSON.stringify(input, loggedFields) ?? 'asked'}`);
      const reply = (await handler((isRecord(input) ? input : {}) as never, event)) as Outcome;
      if (!reply.success) {
        const { failed, errors = [] } = reply;
        const [first] = Array.isArray(failed)
          ? failed
          : errors.map(({ message, code }) => ({ error: message, code }));
        const { error = first?.error, code = first?.code } = reply;
        console.warn(`[IPC ${name}] ${error} Code: ${code}`);
      }
      return reply;
    },
  ]);
  return Object.fromEntries(entries);
}
