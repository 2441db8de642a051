/*
 * Shows which saved profiles assistants may use, and saves each change at once. The status is read
 * in the panel and handed to the form, which joins the saved profiles with the opened ones by
 * their id. Rows do not save by themselves: they report the wanted access to the form, which
 * builds the whole new list and sends it. A row keeps just the text being typed; its mode follows
 * from the status.
 */
import type { AgentAccount, AgentStatus } from '@corvane/bridge/agents/requests.ts';
import { useState } from 'react';
import { useStore } from 'zustand';
import { SettingReading, SettingSwitch } from '../bucket-settings/index.ts';
import {
  describeAccount,
  NoSavedProfile,
  type SavedAccount,
  savedAccountsStore,
} from '../connections/index.ts';
import { InlineNotice, ModeSwitch, TextField } from '../ui/index.ts';
import { WorkbenchPanel } from '../workbench/index.ts';
import { useAgentStatus, useConfigureAgents } from './useAgentAccess.ts';

/** Which accounts are open to assistants, and how far. */
export function AgentAccess() {
  const reading = useAgentStatus();
  return (
    <WorkbenchPanel
      panel="ai-agent-access"
      title="AI agent access"
      description="Lets assistants on this computer look into profiles that you choose. They never get a key, and change nothing before you have seen it."
    >
      <SettingReading reading={reading} what="agent access" loadingText="Loading the settings">
        {(status) => <AccessForm status={status} />}
      </SettingReading>
    </WorkbenchPanel>
  );
}

function AccessForm({ status }: { status: AgentStatus }) {
  const { enabled, accounts, problem } = status;
  // `accounts` of the status lists opened profiles, `saved` those that can be opened. A saved
  // profile missing from the first is shown as closed.
  const saved = useStore(savedAccountsStore, (state) => state.accounts);
  const { run: configure, isPending } = useConfigureAgents();
  // Replaces the entry of one profile, or removes it when `access` is `undefined`. With A and B
  // open, closing A sends [B], and changing A sends [B, A]. The whole setting goes out each time,
  // so `enabled` has to be passed along unchanged.
  const change = (accountId: string, access: Omit<AgentAccount, 'accountId'> | undefined) => {
    const others = accounts.filter((each) => each.accountId !== accountId);
    void configure({ enabled, accounts: access ? [...others, { accountId, ...access }] : others });
  };
  return (
    <>
      <SettingSwitch
        title="Let assistants in"
        description="While Corvane runs and you are signed in."
        isOn={enabled}
        isPending={isPending}
        onChange={(isOn) => configure({ enabled: isOn, accounts })}
      />
      {problem && (
        <InlineNotice variant="danger" title="Assistants cannot get in">
          {problem}
        </InlineNotice>
      )}
      {enabled &&
        (saved.length === 0 ? (
          <NoSavedProfile>Save a profile first: assistants see saved profiles only.</NoSavedProfile>
        ) : (
          <ul aria-label="Profiles" className="divide-y divide-line rounded-md border border-line">
            {saved.map((account) => (
              <AccountRow
                key={account.id}
                account={account}
                access={accounts.find(({ accountId }) => accountId === account.id)}
                onChange={(access) => change(account.id, access)}
              />
            ))}
          </ul>
        ))}
    </>
  );
}

/**
 * The order here is that of growing rights. The keys are compared by name in the row below, so
 * renaming one means changing it there too.
 */
const modes = { closed: 'Closed', read: 'Look only', change: 'Changes with approval' };

interface RowProps {
  account: SavedAccount;
  access: AgentAccount | undefined;
  /** Nothing closes the profile. */
  onChange: (access: Omit<AgentAccount, 'accountId'> | undefined) => void;
}

function AccountRow({ account, access, onChange }: RowProps) {
  // A closed profile has no access, so it starts from these defaults: switching it to "Look only"
  // sends no places and `mayChange: false`. No places means all buckets, as the placeholder of the
  // field says.
  const { places = [], mayChange = false } = access ?? {};
  const [text, setText] = useState(places.join(', '));
  // Runs when the field loses the focus and on Enter, not with each letter, so half a name is not
  // saved while it is typed.
  const save = () => {
    // Spaces and commas both separate, and empty pieces are dropped: "films,  photos/2026/ " gives
    // "films" and "photos/2026/".
    const named = text.split(/[\s,]+/).filter(Boolean);
    // Nothing is sent when the places are the same, as when someone merely tabs through the field.
    // The order counts: the same places in another order are saved again.
    if (named.join() !== places.join()) onChange({ mayChange, places: named });
  };
  return (
    <li className="grid gap-3 px-3 py-2.5">
      <div className="flex flex-wrap items-center gap-3">
        <span className="min-w-40 flex-1">
          <span className="block truncate font-medium">{account.label}</span>
          <span className="block truncate text-muted text-xs">{describeAccount(account)}</span>
        </span>
        <ModeSwitch
          label={`What assistants may do in ${account.label}`}
          modes={modes}
          mode={!access ? 'closed' : mayChange ? 'change' : 'read'}
          onChange={(mode) =>
            onChange(mode === 'closed' ? undefined : { mayChange: mode === 'change', places })
          }
        />
      </div>
      {access && (
        <TextField
          label="Open buckets and folders"
          placeholder="All buckets"
          hint="As in: films, photos/2026/ — with a slash at the end of a folder"
          value={text}
          onChange={setText}
          onBlur={save}
          onKeyDown={({ key }) => key === 'Enter' && save()}
        />
      )}
    </li>
  );
}
