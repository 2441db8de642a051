import { ask, event, request } from '../declare.ts';
import { networkSettingsRequests } from './networkSettings.ts';
import { savedCredentialRequests } from './savedCredentials.ts';

export type BucketNames = { success: true; buckets: string[] } | { success: false; error: string };

/** Signing in with keys, shared AWS profiles and S3-compatible endpoints, and out again. */
export const sessionRequests = {
  loginWithCredentials: request('loginWithCredentials', 'reads'),
  loginWithAwsProfile: request('loginWithAwsProfile', 'reads'),
  fetchAwsProfiles: ask('fetchAwsProfiles', 'reads'),
  createAwsProfile: request('createAwsProfile', 'reads'),
  deleteAwsProfile: request('deleteAwsProfile', 'reads'),
  compatibleEndpointAnalyze: request('compatibleEndpoint:analyze', 'reads'),
  compatibleEndpointBuildPreset: request('compatibleEndpoint:buildPreset', 'reads'),
  refreshBuckets: ask<BucketNames>('refreshBuckets', 'reads'),
  logoutSession: ask('session:logout', 'reads'),
};

export const connectionRequests = {
  ...sessionRequests,
  ...savedCredentialRequests,
  ...networkSettingsRequests,
};

export interface InvalidCredentials {
  authMode: 'accessKey' | 'sso' | 'cli' | null;
  reason: string;
  /** The credentials still work, but expire soon and cannot be renewed. */
  expiring?: true;
}

export const connectionEvents = {
  /** The Region that the session has moved to after a redirect. */
  onRegionUpdated: event<string>('regionUpdated'),
  onInvalidCredentials: event<InvalidCredentials>('aws-invalid-creds'),
};
