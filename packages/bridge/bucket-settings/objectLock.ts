import { request } from '../declare.ts';

/** What keeps versions of objects from being deleted. */
export const objectLockRequests = {
  getObjectLockConfiguration: request('getObjectLockConfiguration', 'reads'),
  putObjectLockConfiguration: request('putObjectLockConfiguration', 'changes'),
  getObjectRetention: request('getObjectRetention', 'reads'),
  putObjectRetention: request('putObjectRetention', 'changes'),
  getObjectLegalHold: request('getObjectLegalHold', 'reads'),
  putObjectLegalHold: request('putObjectLegalHold', 'changes'),
};
