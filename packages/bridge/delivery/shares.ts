import { request } from '../declare.ts';

/** The record of shared links. */
export const shareRequests = {
  sharesList: request('shares:list', 'reads'),
  sharesForget: request('shares:forget', 'reads'),
};
