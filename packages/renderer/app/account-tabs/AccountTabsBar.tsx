/*
 * Lays out the open tabs in a scrolling strip, followed by a menu that opens saved accounts or
 * adds profiles. Tabs and accounts come from two stores and are joined here by account id, while
 * useAccountTabs does the switching, opening and closing. The only state kept here is which tab
 * has the focus, so that the strip is a single stop for the Tab key and the arrow keys do the
 * rest. Focus and activation are separate: moving along the strip signs in to nothing.
 */
import { Plus } from 'lucide-react';
import { type KeyboardEvent, useEffect, useState } from 'react';
import { useStore } from 'zustand';
import {
  AccountItem,
  describeAccount,
  NewProfileItems,
  savedAccountsStore,
} from '../../connections/index.ts';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
  IconButton,
} from '../../ui/index.ts';
import { openTabsStore } from '../../window/index.ts';
import { AccountTabItem } from './AccountTabItem.tsx';
import { useAccountTabs } from './useAccountTabs.ts';

/** The strip with the open accounts, each in a tab. */
export function AccountTabsBar() {
  const { tabs, activeTabId } = useStore(openTabsStore);
  const { accounts, activeAccountId } = useStore(savedAccountsStore);
  const { switchingTabId, activateTab, openAccount, closeTab } = useAccountTabs();
  /** The tab that the arrow keys have reached. */
  const [focusedId, setFocusedId] = useState<string>();
  // Brings a newly active tab into sight, for instance one just opened past the edge. With
  // "nearest", a tab that is already fully visible does not move.
  useEffect(() => {
    if (activeTabId) document.getElementById(activeTabId)?.scrollIntoView({ block: 'nearest' });
  }, [activeTabId]);

  // Has to stay below the hooks, which React needs to run in the same order on each render.
  if (tabs.length === 0 && accounts.length === 0) return null;
  // The focused tab comes first, then the active one. If that id is missing or its tab has been
  // closed, the first tab steps in, so the Tab key can always get into a strip that has tabs.
  const reachable = tabs.find(({ id }) => id === (focusedId ?? activeTabId)) ?? tabs[0];

  return (
    <div className="flex h-comfortable shrink-0 items-center gap-1 px-2">
      {tabs.length > 0 && (
        <section
          aria-label="Accounts"
          data-slot="account-tab-bar"
          className="flex min-w-0 items-center gap-0.5 overflow-x-auto py-1 [scrollbar-width:none]"
          onWheel={(event) => event.currentTarget.scrollBy({ left: event.deltaY })}
          onKeyDown={moveFocus}
          onFocus={(event) => event.target.role === 'tab' && setFocusedId(event.target.id)}
          onBlur={(event) => event.currentTarget.contains(event.relatedTarget) || setFocusedId(undefined)}
        >
          {/* Owns the tabs without their buttons, which a tab list may not hold. */}
          <div
            role="tablist"
            aria-label="Open accounts"
            aria-owns={tabs.map(({ id }) => id).join(' ')}
            className="absolute"
          />
          {tabs.map((tab) => (
            <AccountTabItem
              key={tab.id}
              tab={tab}
              account={accounts.find(({ id }) => id === tab.accountId)}
              isActive={tab.id === activeTabId}
              isLive={tab.accountId === activeAccountId}
              isSwitching={tab.id === switchingTabId}
              isReachable={tab === reachable}
              onActivate={() => activateTab(tab.id)}
              onClose={() => closeTab(tab.id)}
            />
          ))}
        </section>
      )}
      <DropdownMenu>
        <DropdownMenuTrigger asChild>
          <IconButton compact label="Open account in new tab" className="text-muted">
            <Plus aria-hidden />
          </IconButton>
        </DropdownMenuTrigger>
        <DropdownMenuContent align="start" className="w-72">
          <DropdownMenuLabel>OPEN A SAVED ACCOUNT</DropdownMenuLabel>
          {accounts.length === 0 && (
            <DropdownMenuItem inset disabled>
              Add a profile below to get started.
            </DropdownMenuItem>
          )}
          {accounts.map((account) => (
            <AccountItem
              key={account.id}
              method={account.authMethod}
              label={account.label}
              detail={describeAccount(account)}
              isChecked={tabs.some(({ accountId }) => accountId === account.id)}
              onSelect={() => openAccount(account)}
            />
          ))}
          <DropdownMenuSeparator />
          <NewProfileItems />
        </DropdownMenuContent>
      </DropdownMenu>
    </div>
  );
}

/** The arrow keys, Home and End lead from tab to tab; Enter then activates one. */
function moveFocus(event: KeyboardEvent<HTMLElement>): void {
  // Read from the DOM, so the order is the one on screen. The tablist element has another role and
  // is not among them.
  const tabs = [...event.currentTarget.querySelectorAll<HTMLElement>('[role=tab]')];
  // This is -1 when the key was pressed on a close button or a badge, and such keys are left alone
  // below.
  const index = tabs.indexOf(event.target as HTMLElement);
  // The targets may be negative, because at() counts those from the end. With three tabs,
  // ArrowLeft on the first gives -1, the last tab. ArrowRight on the last would give 3, which at()
  // does not find, hence the remainder: 3 % 3 = 0.
  const steps: Record<string, number> = {
    ArrowLeft: index - 1,
    ArrowRight: (index + 1) % tabs.length,
    Home: 0,
    End: -1,
  };
  const next = steps[event.key];
  if (index === -1 || next === undefined) return;
  // Keeps the browser from also scrolling on these keys.
  event.preventDefault();
  // The focus event then reaches the strip's onFocus, which makes this tab the reachable one.
  tabs.at(next)?.focus();
}
