export { inspectAwsProfile, type ProfileInspection } from './aws-files/inspectProfile.ts';
export { probeSharedProfile } from './aws-files/probeSharedProfile.ts';
export { PROFILE_KIND_LABELS, type ProfileStep } from './aws-files/profileLink.ts';
export { validateAwsProfileName } from './aws-files/profileNames.ts';
export { accessKeyHint } from './aws-files/profileSteps.ts';
export { registerAwsProfiles } from './aws-files/registerAwsProfiles.ts';
export { listProfileNames, readAwsSharedFiles } from './aws-files/sharedFiles.ts';
export { inspectSsoTokenCache, ssoCacheFilePath } from './aws-files/ssoTokenCache.ts';
export { createCompatibleS3Client } from './compatible/client.ts';
export { normalizeCompatibleEndpoint } from './compatible/endpoint.ts';
export { registerCompatibleEndpoints } from './compatible/registerCompatibleEndpoints.ts';
export { type AwsServices, awsClientSettings } from './identity/awsClientSettings.ts';
export { askCallerIdentity, findCallerAccount } from './identity/callerIdentity.ts';
export { DriveCredentials, type DriveKeys } from './identity/driveCredentials.ts';
export { getNativeSsoStatus } from './identity/nativeSsoStatus.ts';
export { isSameOwner, refuseOtherOwner, requireOwner } from './identity/owner.ts';
export { hashCliPrincipal, type SignedInPrincipal, withoutSessionName } from './identity/principal.ts';
export {
  CLI_MANAGED_ACCESS_KEY_PREFIX,
  CLI_MANAGED_SECRET_PLACEHOLDER,
} from './identity/signingCredentials.ts';
export type { WorkerCredentials } from './identity/workerCredentials.ts';
export { createSignIn, type SignIn } from './key-sign-in/createSignIn.ts';
export { environmentKeys } from './key-sign-in/environmentKeys.ts';
export { listBucketNames, listBuckets } from './key-sign-in/listBuckets.ts';
export { registerKeySignIn } from './key-sign-in/registerKeySignIn.ts';
export { LeftWorks } from './left-work/leftWorks.ts';
export { registerLeftWork } from './left-work/registerLeftWork.ts';
export {
  type BackgroundOwner,
  BackgroundWork,
  type OwnedWork,
  type RunningWork,
  type SignedInUser,
} from './logout/backgroundWork.ts';
export { findLastingWork } from './logout/findLastingWork.ts';
export { LatestRequest } from './logout/latestRequest.ts';
export { endOfRequest, endWithRequest, uninterrupted } from './logout/requestCalls.ts';
export { requestsUnderWay } from './logout/requestsUnderWay.ts';
export { createSessionLogout } from './logout/sessionLogout.ts';
export { SessionOperationBarrier } from './logout/sessionOperationBarrier.ts';
export { SignInRuns } from './logout/signInRuns.ts';
export { defaultTrustedCertificates } from './network/distrustedRoots.ts';
export type { ClientTarget, NetworkOptions } from './network/networkOptions.ts';
export { NetworkSettings } from './network/networkSettings.ts';
export { proxyFor, redactProxyUrl } from './network/proxy.ts';
export { registerNetworkSettings } from './network/registerNetworkSettings.ts';
export { clientNetworkConfig, createAgents } from './network/requestHandler.ts';
export type { NetworkResolution } from './network/resolveOptions.ts';
export { hardenDefaultTrustStore } from './network/trustStoreHardening.ts';
export { AccountClients } from './session/accountClients.ts';
export { type AskService, type QueryServices, serviceAsker } from './session/askService.ts';
export { checkAwsRegionName, isAwsRegionName } from './session/awsRegionName.ts';
export { getBucketRegionFromError } from './session/bucketRegion.ts';
export type { AwsClient } from './session/closeWhenIdle.ts';
export { holdClient, holdCredentials, type SignedIn } from './session/heldClient.ts';
export { type LastingSignIn, lastingClient } from './session/lastingClient.ts';
export type { LastingClient, LastingWork } from './session/lastingRequests.ts';
export { type GetServiceClient, S3ClientManager, type SessionClients } from './session/s3ClientManager.ts';
export { describeAbsence, describeS3ReadError } from './session/s3ReadError.ts';
export { emptySession, type Session, type SessionCredentials } from './session/session.ts';
export type {
  CliLogins,
  CliSessionIdentity,
  IsolatedAwsPaths,
  RoleCredentials,
  SsoPortals,
  SsoToken,
} from './session/signInServices.ts';
export type { NewSession, SignInSession } from './session/signInSession.ts';
export type { BucketListener } from './session/tellChanges.ts';
export type { ObjectWrite, WriteListener } from './session/watchWrites.ts';
export { registerCredentialStorageIPCHandlers } from './storage/registerCredentialStorage.ts';
export { SavedConnections } from './storage/savedConnections.ts';
export { SecretVault } from './storage/secretVault.ts';
