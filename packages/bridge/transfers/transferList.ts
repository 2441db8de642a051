import { ask, request } from '../declare.ts';

/** The list of past and running transfers, and how transfers run. */
export const transferListRequests = {
  transferGetQueue: ask('transfer:getQueue', 'reads'),
  transferClearFinished: ask('transfer:clearFinished', 'reads'),
  transferGetSettings: ask('transfer:getSettings', 'reads'),
  transferSetSettings: request('transfer:setSettings', 'reads'),
};
