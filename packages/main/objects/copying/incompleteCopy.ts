import { codedError } from '../../codedError.ts';

/** Why an object that is to be moved with all that it has is left where it is. */
export function incompleteCopy(lacks: string): Error {
  return codedError('IncompleteCopy', `The object was kept: it could only be copied without ${lacks}.`);
}
