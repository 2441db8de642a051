/*
 * Draws one account tab as a row of separate controls: the tab button itself, an expiry badge and
 * a close button. It keeps no state, so the flags it shows come in as props and what the user does
 * goes out through onActivate or onClose. A click on the tab button activates, while the middle
 * mouse button, the Delete key and the close button all ask to close. The controls take the same
 * tabIndex, so they enter or leave the Tab order together.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { X } from 'lucide-react';
import { AuthMethodIcon, type SavedAccount, SessionExpiryBadge } from '../../connections/index.ts';
import { IconButton, mergeClassNames, Spinner } from '../../ui/index.ts';
import type { AccountTab } from '../../window/index.ts';

interface AccountTabItemProps {
  /**
   * Its id also becomes the DOM id of the tab button, by which other code finds the element to
   * focus it or scroll to it.
   */
  tab: AccountTab;
  /** None when it was removed. */
  account: SavedAccount | undefined;
  isActive: boolean;
  /** Its account is the one that is signed in. */
  isLive: boolean;
  /**
   * Puts a spinner where the session dot is and marks the tab as busy.
   */
  isSwitching: boolean;
  /** The Tab key reaches this one; the arrow keys lead to the others. */
  isReachable: boolean;
  onActivate: () => void;
  onClose: () => void;
}

/** A tab with its buttons. */
export function AccountTabItem({
  tab,
  account,
  isActive,
  isLive,
  isSwitching,
  isReachable,
  onActivate,
  onClose,
}: AccountTabItemProps) {
  // A tab can outlive its account. It then shows this label, a half-transparent access key icon
  // and no expiry badge, but can still be closed.
  const label = account?.label ?? '(removed)';
  // Without a selected bucket this stays falsy, and both the tooltip and the text show the label
  // alone; otherwise they read like "Account a · a-photos".
  const bucket = tab.selectedBucket && visibleName(tab.selectedBucket);
  // With -1 the controls can still be clicked or focused from code, but the Tab key passes over
  // them.
  const tabIndex = isReachable ? 0 : -1;
  return (
    <div
      data-slot="account-tab"
      data-state={isActive ? 'active' : 'inactive'}
      className={mergeClassNames(
        'group relative flex h-compact min-w-40 max-w-64 items-center rounded-md border border-transparent pr-0.5',
        isActive ? 'border-line bg-surface shadow-sheet' : 'text-muted hover:bg-hover',
      )}
    >
      <button
        type="button"
        role="tab"
        id={tab.id}
        tabIndex={tabIndex}
        aria-selected={isActive}
        aria-busy={isSwitching || undefined}
        title={bucket ? `${label} · ${bucket}` : label}
        className="flex h-full min-w-0 flex-1 items-center gap-1.5 rounded-md pl-2 text-left -outline-offset-2"
        onClick={onActivate}
        // Without this, the middle button starts to scroll.
        onMouseDown={(event) => event.button === 1 && event.preventDefault()}
        onAuxClick={(event) => event.button === 1 && onClose()}
        onKeyDown={(event) => event.key === 'Delete' && onClose()}
      >
        {isSwitching ? (
          <Spinner className="size-3 shrink-0" />
        ) : (
          <span
            role="img"
            aria-label={isLive ? 'Live session' : 'Inactive'}
            className={mergeClassNames(
              'mx-0.75 size-1.5 shrink-0 rounded-full',
              isLive ? 'bg-success' : 'bg-line-strong',
            )}
          />
        )}
        <AuthMethodIcon
          method={account?.authMethod ?? 'accessKey'}
          className={mergeClassNames('size-3.5 shrink-0', !account && 'opacity-50')}
        />
        <span className="truncate">
          {label}
          {bucket && <span className="text-muted"> · {bucket}</span>}
        </span>
      </button>
      {account && <SessionExpiryBadge account={account} tabIndex={tabIndex} />}
      <IconButton
        label={`Close tab ${label}`}
        tabIndex={tabIndex}
        className={mergeClassNames(
          'size-5 rounded-sm text-muted [&_svg]:size-3.5',
          !isActive && 'opacity-0 focus-visible:opacity-100 group-hover:opacity-100',
        )}
        onClick={onClose}
      >
        <X aria-hidden />
      </IconButton>
    </div>
  );
}
