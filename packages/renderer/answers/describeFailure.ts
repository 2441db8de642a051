import { shortenName } from '../ui/index.ts';
import { RequestFailure } from './answerOf.ts';
import { messageOf } from './messageOf.ts';

/** What could not be done with an object or a folder, and why: `Couldn't rename “a.txt”. Access Denied`. */
export function describeFailure(action: string, key: string, error: unknown): string {
  // A folder's key ends in a slash.
  const name = /[^/]*\/?$/.exec(key)![0] || key;
  return `Couldn't ${action} “${shortenName(name)}”. ${messageOf(error, '')}`.trimEnd();
}

/** What has become of a change that is neither made nor refused. */
const titles: Record<string, string> = {
  NotToldYet: 'Waiting for S3 to report the change',
  LOG_DELIVERY_PERMISSION_NOT_APPLIED: 'Log delivery permission not added',
};

/** Heads the notice of a failed change: it was `refused`, made in part, or nobody knows what has become of it. */
export function failureTitle(error: unknown, refused = 'Failed'): string {
  if (!(error instanceof RequestFailure)) return 'Error';
  return titles[error.code ?? ''] ?? refused;
}
