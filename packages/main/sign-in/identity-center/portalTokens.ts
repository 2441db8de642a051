import type { SsoPortal } from '@corvane/bridge/sign-in/identityCenter.ts';
import type { Shell } from '@corvane/shell';
import type { SettingsStore } from '@corvane/shell/storage/settingsStore.ts';
import type { SsoToken } from '../../connections/index.ts';
import { messageOf } from '../../errors/messageOf.ts';

/** A sign-in to a portal, with the registration that renews it. */
export interface PortalToken extends Readonly<SsoToken> {
  readonly clientId: string;
  readonly clientSecret: string;
  readonly clientSecretExpiresAt: number;
}

type Stored = {
  /** Encrypted tokens, by the key of their portal. */
  tokens: Record<string, string>;
  /** The key of the portal last signed in to. */
  activePortal: string;
};

/** Stores of earlier versions. Nothing reads them any more, but a sign-out must leave nothing in them. */
const formerStores = ['sso-tokens', 'sso-tokens-fallback'];

/** The tokens of all portals: encrypted on disk, or for this run only while nothing can encrypt them. */
export class PortalTokens {
  readonly #shell: Pick<Shell, 'settings' | 'secureStorage'>;
  readonly #read = new Map<string, PortalToken>();
  #store: SettingsStore<Stored> | undefined;
  #activePortal: string | undefined;

  constructor(shell: Pick<Shell, 'settings' | 'secureStorage'>) {
    this.#shell = shell;
    this.#attempt('Stored sign-ins to portals cannot be used', () => {
      this.#store = shell.settings<Stored>('sso-tokens-by-portal-v2');
      this.#activePortal = this.#store.get('activePortal');
    });
  }

  /** The token of a portal, or of the active one. One that cannot be read now stays for later. */
  get(portal?: SsoPortal): PortalToken | null {
    const key = portal ? keyOf(portal) : this.#activePortal;
    if (!key) return null;
    const encrypted = this.#unread(key);
    if (encrypted) {
      this.#attempt('A sign-in to a portal cannot be read', () => {
        const token = this.#shell.secureStorage.decrypt(Buffer.from(encrypted, 'base64'));
        this.#read.set(key, JSON.parse(token));
      });
    }
    return this.#read.get(key) ?? null;
  }

  /** Has the user asked to open a locked keyring if it hides the token that `get` is to find. */
  async unlock(portal?: SsoPortal): Promise<void> {
    const key = portal ? keyOf(portal) : this.#activePortal;
    if (key && this.#unread(key)) await this.#shell.secureStorage.unlock();
  }

  /** Takes the place of the portal's earlier token, also when the new one cannot be written to disk. */
  save(token: PortalToken): void {
    const key = keyOf(token);
    this.#read.set(key, token);
    const { [key]: _, ...tokens } = this.#store?.get('tokens') ?? {};
    this.#attempt('A sign-in to a portal is kept for this run only', () => {
      const encrypted = this.#shell.secureStorage.encrypt(JSON.stringify(token));
      tokens[key] = encrypted.toString('base64');
    });
    this.#attempt('A sign-in to a portal was not written', () => this.#store?.set('tokens', tokens));
  }

  /** Makes a portal the one that is meant when none is named. */
  activate(portal: SsoPortal): void {
    const key = keyOf(portal);
    if (this.#activePortal === key) return;
    this.#activePortal = key;
    this.#attempt('The active portal was not written', () => this.#store?.set('activePortal', key));
  }

  /** Forgets all portals. */
  clear(): void {
    this.#read.clear();
    this.#activePortal = undefined;
    const stores = [() => this.#store, ...formerStores.map((name) => () => this.#shell.settings(name))];
    for (const open of stores) {
      this.#attempt('Sign-ins to portals could not be removed', () => {
        const store = open();
        if (store && Object.keys(store.all()).length > 0) store.clear();
      });
    }
  }

  #unread(key: string): string | undefined {
    return this.#read.has(key) ? undefined : this.#store?.get('tokens')?.[key];
  }

  #attempt(failure: string, action: () => void): void {
    try {
      action();
    } catch (error) {
      console.error(`[sso] ${failure}: ${messageOf(error)}`);
    }
  }
}

function keyOf({ startUrl, region }: SsoPortal): string {
  return `${startUrl.trim()}|${region.trim()}`;
}
