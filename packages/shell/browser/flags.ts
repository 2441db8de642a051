import { existsSync, mkdirSync, readFileSync, readlinkSync, unlinkSync } from 'node:fs';
import { hostname } from 'node:os';
import { join } from 'node:path';
import { replaceFile } from '../storage/replaceFile.ts';
import { placeSmallWindows } from './smallWindows.ts';

/** What every start of the browser gets: a quiet application window that speaks to nobody. */
export function browserFlags(profileFolder: string): string[] {
  return [
    `--user-data-dir=${profileFolder}`,
    '--no-first-run',
    '--no-default-browser-check',
    '--hide-crash-restore-bubble',
    '--disable-breakpad',
    '--disable-sync',
    '--disable-extensions',
    '--disable-background-networking',
    '--disable-component-update',
    '--disable-default-apps',
    '--disable-quic',
    '--disable-features=Translate,MediaRouter,OptimizationHints,GlobalMediaControls,AutofillServerCommunication',
    // The window keeps working for the user's transfers while it is covered or minimised.
    '--disable-renderer-backgrounding',
    '--disable-backgrounding-occluded-windows',
    // What the window keeps is on the disk after a second. Otherwise each write waits for up to a minute after the one before.
    '--enable-aggressive-domstorage-flushing',
    // The browser keeps no secrets here, so it has no business with the user's keyring.
    '--password-store=basic',
    '--use-mock-keychain',
    // The interface is served by this program; whatever else is asked for leads nowhere.
    '--host-resolver-rules=MAP * ~NOTFOUND',
    '--proxy-server=http://127.0.0.1:9',
    '--proxy-bypass-list=<-loopback>',
    '--webrtc-ip-handling-policy=disable_non_proxied_udp',
    // Chromium cannot start its sandbox for root.
    ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
  ];
}

/** Settings of a new profile: nothing that is typed into the window is offered, saved or filled in later. */
const preferences = {
  credentials_enable_service: false,
  credentials_enable_autosignin: false,
  profile: { password_manager_enabled: false },
  autofill: { profile_enabled: false, credit_card_enabled: false },
  search: { suggest_enabled: false },
  safebrowsing: { enabled: false },
  browser: { enable_spellchecking: false },
};

/** Makes the profile folder with its settings; of one that exists, only the places of small windows change. */
export function prepareProfile(profileFolder: string): void {
  dropForeignLock(join(profileFolder, 'SingletonLock'));
  const folder = join(profileFolder, 'Default');
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const path = join(folder, 'Preferences');
  const isNew = !existsSync(path);
  const kept = isNew ? preferences : readPreferences(path);
  try {
    if (kept) replaceFile(path, JSON.stringify(placeSmallWindows(kept)));
  } catch (error) {
    // On a full disk, windows open where they were left.
    if (isNew) throw error;
  }
}

/** Nothing when the browser has to mend its file first. */
function readPreferences(path: string): object | undefined {
  try {
    return JSON.parse(readFileSync(path, 'utf8')) as object;
  } catch {
    return undefined;
  }
}

/**
 * A browser that was killed leaves its lock, which names computer and process. Once the computer has another name,
 * the browser takes the profile for one in use elsewhere and does not start.
 */
function dropForeignLock(path: string): void {
  try {
    if (!readlinkSync(path).startsWith(`${hostname()}-`)) unlinkSync(path);
  } catch {
    // There is none.
  }
}
