import type { AgentAccount, AgentSettings } from '@corvane/bridge/agents/requests.ts';
import { bucketNameFault, isFilled, isText } from '../requests/inputs.ts';
import { isRecord } from '../requests/isRecord.ts';

const mostAccounts = 100;
const mostPlaces = 100;

/** What the window has sent as settings, without what is none. */
export function readSettings(given: unknown): AgentSettings {
  const { enabled, accounts }: Record<string, unknown> = isRecord(given) ? given : {};
  const read = (each: unknown): AgentAccount[] => {
    const { accountId, mayChange, places }: Record<string, unknown> = isRecord(each) ? each : {};
    if (!isFilled(accountId)) return [];
    const named = (Array.isArray(places) ? places : []).filter(isText).map((place) => place.trim());
    for (const place of named)
      if (!isPlace(place))
        throw new Error(
          `“${place}” is no bucket, nor a folder in one. Write films, or films/drafts/ with a slash at the end.`,
        );
    return [{ accountId, mayChange: mayChange === true, places: [...new Set(named)].slice(0, mostPlaces) }];
  };
  const list = Array.isArray(accounts) ? accounts.slice(0, mostAccounts).flatMap(read) : [];
  return { enabled: enabled === true, accounts: list };
}

function isPlace(place: string): boolean {
  const [bucket = '', folder] = splitPlace(place);
  return (
    bucketNameFault(bucket) === undefined && (folder === '' || (folder.endsWith('/') && isPlainKey(folder)))
  );
}

/** A bucket, and the folder in it that is open; empty for all of it. */
function splitPlace(place: string): [bucket: string, folder: string] {
  const slash = place.indexOf('/');
  return slash < 0 ? [place, ''] : [place.slice(0, slash), place.slice(slash + 1)];
}

/** A proxy before a server may take "." and ".." for steps through folders, and so lead elsewhere. */
export function isPlainKey(key: string): boolean {
  return !key.split(/[/\\]/).some((part) => part === '.' || part === '..') && !key.includes('\0');
}

/** The folders of a bucket that are open to agents; the empty one stands for all of it. */
export function openFolders({ places }: AgentAccount, bucketName: string): string[] {
  if (places.length === 0) return [''];
  return places.map(splitPlace).flatMap(([bucket, folder]) => (bucket === bucketName ? folder : []));
}

/** Whether all keys that begin so are open to agents. */
export function isOpen(account: AgentAccount, bucketName: string, keyOrPrefix: string): boolean {
  return (
    isPlainKey(keyOrPrefix) &&
    openFolders(account, bucketName).some((folder) => keyOrPrefix.startsWith(folder))
  );
}
