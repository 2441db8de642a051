import { request } from '../declare.ts';

/** What keeps objects from being lost or read: versions, locks and encryption. */
export const protectionRequests = {
  getBucketVersioning: request('getBucketVersioning', 'reads'),
  putBucketVersioning: request('putBucketVersioning', 'changes'),
  listObjectVersions: request('listObjectVersions', 'reads'),
  restoreObjectVersion: request('restoreObjectVersion', 'changes'),
  deleteObjectVersion: request('deleteObjectVersion', 'changes'),
  getBucketEncryption: request('getBucketEncryption', 'reads'),
  putBucketEncryption: request('putBucketEncryption', 'changes'),
  getObjectLockConfiguration: request('getObjectLockConfiguration', 'reads'),
  putObjectLockConfiguration: request('putObjectLockConfiguration', 'changes'),
  getObjectRetention: request('getObjectRetention', 'reads'),
  putObjectRetention: request('putObjectRetention', 'changes'),
  getObjectLegalHold: request('getObjectLegalHold', 'reads'),
  putObjectLegalHold: request('putObjectLegalHold', 'changes'),
};

/** The group `bulkObjectGovernance`: metadata, legal holds and retention of many objects. */
export const bulkGovernanceRequests = {
  preview: request('bulkObjectGovernance:preview', 'reads'),
  applyMetadata: request('bulkObjectGovernance:applyMetadata', 'changes'),
  setLegalHold: request('bulkObjectGovernance:setLegalHold', 'changes'),
  setRetention: request('bulkObjectGovernance:setRetention', 'changes'),
};
