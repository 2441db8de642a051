/*
 * Names the list below it and holds the buttons that act on the whole of it. Refreshing and the
 * switch to all accounts run through callbacks from the parent, while creating a bucket goes out
 * as a window event. The refresh icon already turns when a refresh is merely asked for, but the
 * button refuses presses only once one is running.
 */
import { Layers, Plus, RefreshCw } from 'lucide-react';
import { sendWindowEvent, useTranslation } from '../../window/index.ts';
import type { AllAccountsView } from '../all-accounts/useAllAccountsView.ts';
import { useRefreshing } from '../bucket-list/bucketListStore.ts';
import { HeadingButton } from './HeadingButton.tsx';

interface Props {
  allAccounts: AllAccountsView;
  onRefresh: () => void;
  /** A refresh was asked for and has not begun yet. */
  isAsked: boolean;
}

/** Says what the sidebar lists, with the buttons for the whole list. */
export function SidebarHeading({ allAccounts, onRefresh, isAsked }: Props) {
  const { t } = useTranslation();
  const { isOn, isOffered, isFetching, toggle } = allAccounts;
  // True while either source loads, the connection's list or that of all accounts. `aria-disabled`
  // does not stop clicks by itself, so the refresh button's handler tests this flag too.
  const isRefreshing = useRefreshing() || isFetching;
  return (
    <div className="flex h-8 items-center justify-between pr-2 pb-1 pl-4">
      <h2 className="mr-auto truncate font-semibold">
        {t(isOn ? 'sidebar.allAccounts' : 'sidebar.buckets')}
      </h2>
      {isOffered && (
        <HeadingButton
          label={t('sidebar.toggleAllAccounts')}
          tooltip={t(isOn ? 'sidebar.showThisAccount' : 'sidebar.showAllAccounts')}
          aria-pressed={isOn}
          onClick={toggle}
        >
          <Layers aria-hidden />
        </HeadingButton>
      )}
      <HeadingButton
        label={t('sidebar.refreshBuckets')}
        tooltip={t(isRefreshing ? 'sidebar.refreshing' : 'sidebar.refreshBuckets')}
        // `disabled` would take the focus away from the button.
        aria-disabled={isRefreshing}
        onClick={() => isRefreshing || onRefresh()}
      >
        <RefreshCw aria-hidden className={isRefreshing || isAsked ? 'animate-spin' : undefined} />
      </HeadingButton>
      <HeadingButton
        label={t('sidebar.createBucket')}
        data-create-bucket-trigger
        onClick={() => sendWindowEvent('mirelo:sidebar-action', { action: 'create-bucket' })}
      >
        <Plus aria-hidden />
      </HeadingButton>
    </div>
  );
}
