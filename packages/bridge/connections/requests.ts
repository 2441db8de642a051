import { event } from '../declare.ts';
import { awsProfileRequests } from './awsProfiles.ts';
import { compatibleEndpointRequests } from './compatibleEndpoints.ts';
import { leftWorkEvents, leftWorkRequests } from './leftWork.ts';
import { networkSettingsRequests } from './networkSettings.ts';
import { savedCredentialRequests } from './savedCredentials.ts';
import { type AuthMode, keySignInRequests } from './signIn.ts';

export const connectionRequests = {
  ...keySignInRequests,
  ...awsProfileRequests,
  ...compatibleEndpointRequests,
  ...savedCredentialRequests,
  ...networkSettingsRequests,
  ...leftWorkRequests,
};

export interface InvalidCredentials {
  authMode: AuthMode | null;
  reason: string;
  /** The credentials still work, but expire soon and cannot be renewed. */
  expiring?: true;
}

export const connectionEvents = {
  /** The Region that the session has moved to, as the bucket that the user looks at is there. */
  onRegionUpdated: event<string>('regionUpdated'),
  onInvalidCredentials: event<InvalidCredentials>('aws-invalid-creds'),
  ...leftWorkEvents,
};
