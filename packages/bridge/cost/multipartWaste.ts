import { request } from '../declare.ts';

/** What unfinished uploads cost, and how to be rid of them. */
export const multipartWasteRequests = {
  multipartScanBucket: request('multipart:scanBucket', 'reads'),
  multipartListParts: request('multipart:listParts', 'reads'),
  multipartAbortOne: request('multipart:abortOne', 'changes'),
  multipartAbortMany: request('multipart:abortMany', 'changes'),
  multipartApplyAutoAbortLifecycle: request('multipart:applyAutoAbortLifecycle', 'changes'),
};
