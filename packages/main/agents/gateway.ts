/*
 * Turns an agent's tool call into a text answer and decides on the way how far it may go. `answer`
 * wants somebody signed in, then lists the open accounts or hands over to `#ask`, which finds tool
 * and account, applies the rate limit and the right to change, and runs the tool. Errors from
 * there are thrown up to `answer`, which makes them answers with `isError`. Once the account is
 * known, the outcome is also kept in `activity`, pushed to the window and added to the audit list.
 */
import { type AgentActivity, type AgentSettings, agentEvents } from '@corvane/bridge/agents/requests.ts';
import type { SavedAccount } from '@corvane/bridge/connections/savedCredentials.ts';
import type { Page } from '@corvane/shell';
import type { AccountClients, SavedConnections, SignedIn } from '../connections/index.ts';
import { codedError } from '../errors/codedError.ts';
import { messageOf } from '../errors/messageOf.ts';
import type { InventoryDb } from '../local-index/index.ts';
import { push } from '../requests/bridge.ts';
import { newId } from '../requests/newId.ts';
import type { SavedProfileGuard, Workbench } from '../workbench/index.ts';
import type { AgentAnswer, AgentCall } from './agentTools.ts';
import type { Approvals } from './approvals.ts';
import { RateLimit } from './rateLimit.ts';
import { storageTools } from './storageTools.ts';

export interface GatewayServices {
  identity: SignedIn['identity'];
  saved: Pick<SavedConnections, 'listStoredAccounts'>;
  accountClients: Pick<AccountClients, 'createS3ClientForAccount'>;
  inventoryDb: InventoryDb;
  workbench: Pick<Workbench, 'audit'>;
  assertSavedProfileMutationsAllowed: SavedProfileGuard;
  approvals: Approvals;
  /**
   * This and `getPage` are taken out of the object and called alone, so they must not rely on
   * `this`.
   */
  getSettings(): AgentSettings;
  getPage(): Pick<Page, 'send'> | undefined;
}

/**
 * Counted for each account, over all agents together.
 */
const callsAMinute = 60;
const keptActivity = 200;
/**
 * In characters. The assistant chooses this name itself, and it is shown to the user and put on
 * record.
 */
const longestName = 60;

/** Answers agents: within what the user has opened to them, and after his word where something changes. */
export class Gateway {
  readonly #services: GatewayServices;
  readonly #limit = new RateLimit(callsAMinute);
  /** The newest first. */
  activity: AgentActivity[] = [];

  constructor(services: GatewayServices) {
    this.#services = services;
  }

  async answer({ agent: given, tool, input }: AgentCall, signal: AbortSignal): Promise<AgentAnswer> {
    // The launcher sends an empty name when its client gives none.
    const agent = given.slice(0, longestName) || 'An assistant';
    try {
      // Asked at each call, because an assistant stays connected while users sign out and in.
      if (!this.#services.identity.currentOwner())
        throw codedError('NotLoggedIn', 'Nobody is signed in to Corvane. Ask the user to sign in first.');
      // Needs no account in its input, so it goes round `#ask` and is neither counted nor noted.
      const reply =
        tool === 'list_accounts' ? this.#listAccounts() : await this.#ask(agent, tool, input, signal);
      // Fields that are undefined drop out here, such as `nextPage` on the last page of a listing.
      return { text: JSON.stringify(reply, null, 1) };
    } catch (error) {
      return { text: messageOf(error) || 'It did not work, and nobody knows why.', isError: true };
    }
  }

  #listAccounts() {
    const { saved, getSettings } = this.#services;
    const all = saved.listStoredAccounts();
    // Starts from the settings, so an account that is not open is not mentioned. One that is open
    // but no longer saved is left out.
    const accounts = getSettings().accounts.flatMap(({ accountId, mayChange, places }) => {
      const account = all.find(({ id }) => id === accountId);
      if (!account) return [];
      const may = mayChange ? 'read, and change what the user agrees to' : 'read only';
      // No places means all buckets, not none.
      return { id: accountId, name: account.label, may, open: places.length ? places : 'all buckets' };
    });
    return { accounts };
  }

  async #ask(agent: string, name: string, input: AgentCall['input'], signal: AbortSignal): Promise<unknown> {
    // Looks at own properties only; otherwise `constructor` would find what the object inherits.
    const tool = Object.hasOwn(storageTools, name) ? storageTools[name] : undefined;
    if (!tool) throw codedError('NoSuchTool', 'Corvane has no such tool.');
    const { saved, accountClients, inventoryDb, approvals, getSettings } = this.#services;
    const access = getSettings().accounts.find(({ accountId }) => accountId === input.account);
    const account = access && saved.listStoredAccounts().find(({ id }) => id === access.accountId);
    // An account that is none and one that is closed look the same from outside.
    if (!account) throw codedError('NotOpen', 'The user has not opened this account to agents.');

    // For the records alone. Bucket `films` and key `docs/a.txt` give `films/docs/a.txt`, and a
    // call that names neither gives an empty string. Parts of another type are left out, since the
    // input is not checked yet.
    const place = [input.bucket, input.key].filter((part) => typeof part === 'string').join('/');
    const note = (outcome: AgentActivity['outcome'], detail?: string) =>
      this.#note({ agent, account, action: tool.action, place, outcome, detail });
    try {
      // Stands inside the `try`, so that a call beyond the limit is noted as blocked.
      if (!this.#limit.allows(account.id))
        throw codedError('TooManyRequests', `More than ${callsAMinute} calls in a minute. Wait a little.`);
      if (tool.changes) {
        // The user's choice for agents comes first, then the rule of the saved profile. Both are
        // settled before a client is made or the user is asked.
        if (!access.mayChange) throw codedError('NotOpen', 'Agents may only look at this account.');
        this.#services.assertSavedProfileMutationsAllowed(
          [{ accountId: account.id, role: 'destination' }],
          `${tool.action} for an agent`,
        );
      }
      // Made for this call alone. It lives on while the user decides, and `finally` destroys it
      // after success and failure alike.
      const client = await accountClients.createS3ClientForAccount(account.id);
      try {
        const reply = await tool.run({
          client,
          account: account as SavedAccount,
          access,
          input,
          inventoryDb,
          // Agent and label come from here, as the type leaves the tool no way to give them. The
          // signal withdraws the question when the call is given up.
          approve: (change) => approvals.ask({ agent, accountLabel: account.label, ...change }, signal),
        });
        note('success');
        return reply;
      } finally {
        client.destroy();
      }
    } catch (error) {
      const { code } = error as { code?: string };
      // Blocked means that a rule or the user said no. Everything else counts as failed, such as a
      // missing object or one that changed while the user decided.
      const isRefused = ['NotOpen', 'NotApproved', 'TooManyRequests', 'READ_ONLY_PROFILE'].includes(
        code ?? '',
      );
      note(isRefused ? 'blocked' : 'failed', messageOf(error));
      throw error;
    }
  }

  /** Keeps what an agent did, without anything of what it has read or written. */
  #note({
    agent,
    account,
    ...entry
  }: Pick<AgentActivity, 'agent' | 'action' | 'place' | 'outcome' | 'detail'> & {
    account: { label: string; profileName?: string | undefined };
  }) {
    const { workbench, getPage } = this.#services;
    const activity: AgentActivity = {
      id: newId('agent'),
      at: new Date().toISOString(),
      agent,
      accountLabel: account.label,
      ...entry,
    };
    // Makes a new list and drops the oldest entry once there are more than 200.
    this.activity = [activity, ...this.activity].slice(0, keptActivity);
    push(getPage(), agentEvents.onMcpActivity, activity);
    // Clearing `activity` does not touch this list. An empty profile name falls back to the label.
    workbench.audit.append({
      profile: account.profileName || account.label,
      operation: `${entry.action} (AI assistant)`,
      resource: entry.place || account.label,
      status: entry.outcome,
      detail: [agent, entry.detail].filter(Boolean).join(': '),
    });
  }
}
