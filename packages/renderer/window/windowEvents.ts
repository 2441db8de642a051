import type { AuthMode } from '@corvane/bridge/connections/signIn.ts';

/** A folder of a bucket, and who reaches it. */
export interface BucketFolder {
  bucket: string;
  /** Empty for the bucket's root. */
  prefix: string;
  /** A saved account, or else the connection that `connectionKey` names so. */
  reachedBy: { accountId: string; region?: string | undefined } | { connection: string };
}

/** What parts of the window that are far apart ask of each other: the events by name, with their details. */
export interface WindowEvents {
  /** A sign-in dialog for a new identity, or to renew a saved account. */
  'aws-profile-authenticate': { method: AuthMode; account?: unknown };
  /** The endpoint is that of a server where signing in has failed. */
  'mirelo:open-auth-doctor': { errorMessage?: string; profileName?: string; endpoint?: string };
  'mirelo:open-network-settings': { endpoint?: string };
  /** To renew a saved account, or to connect to any server. */
  'mirelo:open-compatible-connection': { account: unknown } | undefined;
  'mirelo:open-external-protocol': undefined;
  'mirelo:open-cost-explorer': undefined;
  /** With a place, to keep a copy of a folder there. */
  'mirelo:open-folder-sync': { bucket: string; prefix: string } | undefined;
  'mirelo:open-transfers': undefined;
  /** To go there in Browse. */
  'mirelo:show-folder': BucketFolder;
  /** The list of transfers has new ones, of which the main process tells nobody. */
  'mirelo:restores-requested': undefined;
  'mirelo:open-money-leaks': { bucket?: string; startWithReview?: true };
  'mirelo:open-virtual-drive-setup': undefined;
  'mirelo:open-native-drives': { bucket: string; prefix: string; region?: string } | undefined;
  'mirelo:navigate-cloudfront': undefined;
  /** The workbench shows and scrolls to this section. */
  'mirelo:open-powerhouse': string | { section: string; tableBucketArn: string };
  'mirelo:set-theme': string;
  'mirelo:sidebar-action': { action: string; bucket?: string; tab?: string };
  'mirelo:topbar-action': { action: string; command?: string };
}

/** Sends an event to whoever listens now. */
export function sendWindowEvent<Name extends keyof WindowEvents>(
  name: Name,
  ...[detail]: undefined extends WindowEvents[Name] ? [WindowEvents[Name]?] : [WindowEvents[Name]]
): void {
  window.dispatchEvent(new CustomEvent<unknown>(name, { detail }));
}

/** Calls the handler with each event's detail until the returned function is called. */
export function subscribeWindowEvent<Name extends keyof WindowEvents>(
  name: Name,
  handler: (detail: WindowEvents[Name]) => void,
): () => void {
  const listener = (event: Event) =>
    // A custom event without a detail has null.
    handler(((event as CustomEvent).detail ?? undefined) as WindowEvents[Name]);
  window.addEventListener(name, listener);
  return () => window.removeEventListener(name, listener);
}
