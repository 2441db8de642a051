import { ask } from '../declare.ts';

export const appRequests = {
  getAppVersion: ask<string>('app:getVersion', 'reads'),
};
