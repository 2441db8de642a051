import { agentEvents, agentRequests } from './agents/requests.ts';
import { appRequests } from './app/requests.ts';
import { awsAuditRequests } from './aws-audit/requests.ts';
import { glacierRequests } from './bucket-settings/archive.ts';
import { bulkEvents } from './bucket-settings/bulk.ts';
import { bulkGovernanceRequests } from './bucket-settings/governance.ts';
import { bucketSettingsRequests } from './bucket-settings/requests.ts';
import { bulkTaggingRequests } from './bucket-settings/tags.ts';
import { codeRunnerRequests } from './code-runner/requests.ts';
import { connectionEvents, connectionRequests } from './connections/requests.ts';
import { costExplorerRequests } from './cost/costExplorer.ts';
import { costRequests } from './cost/requests.ts';
import { storageClassEvents } from './cost/storageClass.ts';
import { crossProfileEvents, crossProfileRequests } from './cross-profile/requests.ts';
import type {
  Client,
  EventDeclaration,
  PayloadOf,
  RequestDeclaration,
  Subscriptions,
  Unsubscribe,
} from './declare.ts';
import { deliveryRequests } from './delivery/requests.ts';
import type { Listener } from './door.ts';
import { editInPlaceEvents, editInPlaceRequests } from './edit-in-place/requests.ts';
import { folderSyncEvents } from './folder-sync/events.ts';
import { folderSyncRequests } from './folder-sync/requests.ts';
import { historyEvents, historyRequests } from './history/requests.ts';
import { lambdaEvents, lambdaRequests } from './lambda/requests.ts';
import { localIndexEvents, localIndexRequests } from './local-index/requests.ts';
import { moneyLeakEvents, moneyLeakRequests } from './money-leaks/requests.ts';
import { mountedDriveEvents, mountedDriveRequests } from './mounted-drive/requests.ts';
import { nativeDriveRequests } from './native-drive/requests.ts';
import { objectEvents, objectRequests } from './objects/requests.ts';
import { permissionRequests } from './permissions/requests.ts';
import { publishRequests } from './publish/requests.ts';
import { publishEvents } from './publish/sites.ts';
import { securityScanEvents, securityScanRequests } from './security-scan/requests.ts';
import { accountEvents } from './sign-in/account.ts';
import { signInRequests } from './sign-in/requests.ts';
import type { multiDownloadProgress } from './transfers/multiDownload.ts';
import { transferEvents, transferRequests } from './transfers/requests.ts';
import { twoPaneEvents, twoPaneRequests } from './two-panes/requests.ts';
import { vaultRequests } from './vault/requests.ts';
import { workbenchRequests } from './workbench/requests.ts';

/** The requests by the names of their members on `api`. */
export const requests = {
  ...agentRequests,
  ...appRequests,
  ...awsAuditRequests,
  ...bucketSettingsRequests,
  ...codeRunnerRequests,
  ...connectionRequests,
  ...costRequests,
  ...crossProfileRequests,
  ...deliveryRequests,
  ...editInPlaceRequests,
  ...folderSyncRequests,
  ...historyRequests,
  ...lambdaRequests,
  ...localIndexRequests,
  ...moneyLeakRequests,
  ...mountedDriveRequests,
  ...nativeDriveRequests,
  ...objectRequests,
  ...permissionRequests,
  ...publishRequests,
  ...securityScanRequests,
  ...signInRequests,
  ...transferRequests,
  ...twoPaneRequests,
  ...vaultRequests,
  ...workbenchRequests,
};

/** The requests that stand in groups on `api`. */
export const groups = {
  bulkObjectGovernance: bulkGovernanceRequests,
  bulkTagging: bulkTaggingRequests,
  costExplorer: costExplorerRequests,
  glacier: glacierRequests,
};

/** Every request that the window can send. */
export const allRequests: readonly RequestDeclaration[] = [requests, ...Object.values(groups)].flatMap(
  (topic): RequestDeclaration[] => Object.values(topic),
);

/** The events by the names of the members that subscribe to them. */
export const events = {
  ...accountEvents,
  ...agentEvents,
  ...bulkEvents,
  ...connectionEvents,
  ...crossProfileEvents,
  ...editInPlaceEvents,
  ...folderSyncEvents,
  ...historyEvents,
  ...lambdaEvents,
  ...localIndexEvents,
  ...moneyLeakEvents,
  ...mountedDriveEvents,
  ...objectEvents,
  ...publishEvents,
  ...securityScanEvents,
  ...storageClassEvents,
  ...transferEvents,
  ...twoPaneEvents,
};

/**
 * Older members that end a subscription by its listener. They know only listeners that were registered as they are,
 * so they do not end what the members above have begun: that is for the function which those return.
 */
export const removals = {
  offCopyComplete: objectEvents.onCopyComplete,
  offCopyProgress: objectEvents.onCopyProgress,
  offDownloadProgress: transferEvents.onDownloadProgress,
  offFolderSyncError: folderSyncEvents.onFolderSyncError,
  offFolderSyncProfilesChanged: folderSyncEvents.onFolderSyncProfilesChanged,
  offFolderSyncProgress: folderSyncEvents.onFolderSyncProgress,
  offInvalidCredentials: connectionEvents.onInvalidCredentials,
  offRegionUpdated: connectionEvents.onRegionUpdated,
} satisfies Record<string, EventDeclaration>;

export type GroupClients = { readonly [Name in keyof typeof groups]: Client<(typeof groups)[Name]> };
type Removals = { readonly [Name in keyof typeof removals]: (listener: Listener) => void };
type MultiDownloadListener = (job: PayloadOf<typeof multiDownloadProgress>) => void;

/** The page's global `api`, its only way to the main process. */
export interface Api extends Client<typeof requests>, GroupClients, Subscriptions<typeof events>, Removals {
  /** How this program came to the user. */
  readonly distributionChannel: 'microsoft-store' | 'direct';
  /** The local path of a file that was dropped or picked, or the empty string. */
  readonly getPathForFile: (file: File) => string;
  /** The local paths of many files. The window stands still for as long as for one or two calls of `getPathForFile`. */
  readonly getPathsForFiles: (files: readonly File[]) => string[];
  /** Hands over the link that the program was opened with, at once if it has come already. One listener at a time. */
  readonly onMireloDeepLink: (callback: (link: string) => void) => Unsubscribe;
  /** Ends by `offMultiDownloadProgress` with the same listener. */
  readonly onMultiDownloadProgress: (listener: MultiDownloadListener) => void;
  readonly offMultiDownloadProgress: (listener: MultiDownloadListener) => void;
  /** Subscribes to one of the updater's channels; does nothing for any other. */
  readonly onAutoUpdateEvent: (channel: string, callback: Listener) => Unsubscribe;
  readonly offAutoUpdateEvent: (channel: string, listener: Listener) => void;
}
