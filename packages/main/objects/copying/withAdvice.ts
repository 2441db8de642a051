import { hasCode } from '../../awsErrors.ts';
import { codedError } from '../../codedError.ts';

/** The error of a copy, or what to do where S3's own words do not say it. */
export function withAdvice(error: unknown): unknown {
  if (!hasCode(error, 'InvalidObjectState', 'ObjectNotInActiveTierError')) return error;
  return codedError('InvalidObjectState', 'The object is archived. Restore it first, then try again.');
}
