/*
 * Chooses what fills the middle of the sidebar. The workspace decides first: some get a fixed note
 * and return early. For the rest, the view of all accounts goes before the connection's own list,
 * and that list shows its rows only in the state `listed`; other states go to `BucketListState`.
 */
import { BookOpen, Cloud, House, Layers } from 'lucide-react';
import { useTranslation, type WorkspaceMode } from '../../window/index.ts';
import { UnifiedAccountsList } from '../all-accounts/UnifiedAccountsList.tsx';
import type { AllAccountsView } from '../all-accounts/useAllAccountsView.ts';
import { useBucketList } from '../bucket-list/useBucketList.ts';
import { BucketListState } from './BucketListState.tsx';
import { BucketRows } from './BucketRows.tsx';
import { SidebarNote } from './SidebarNote.tsx';

interface Props {
  isSidebarOpen: boolean;
  viewMode: WorkspaceMode;
  selectedBucket: string | undefined;
  allAccounts: AllAccountsView;
  onSelectBucket: (bucket: string) => void;
}

/** The buckets, or a word about the workspaces that do not work with one. */
export function SidebarContent({
  isSidebarOpen,
  viewMode,
  selectedBucket,
  allAccounts,
  onSelectBucket,
}: Props) {
  const { t } = useTranslation();
  // Called before the switch, although the notes do not use it, because a hook must not depend on
  // which case returns.
  const list = useBucketList();
  switch (viewMode) {
    case 'home':
      return (
        <SidebarNote isSidebarOpen={isSidebarOpen} icon={House} title={t('home.eyebrow')}>
          {t('sidebar.homeDescription')}
        </SidebarNote>
      );
    case 'cloudfront':
      return (
        <SidebarNote isSidebarOpen={isSidebarOpen} icon={Cloud} tooltip={t('sidebar.cloudfrontView')}>
          {t('sidebar.cloudfrontDescription')}
        </SidebarNote>
      );
    case 'docs':
    case 'legal':
      return (
        <SidebarNote isSidebarOpen={isSidebarOpen} icon={BookOpen} tooltip={t('sidebar.docsView')}>
          {t('sidebar.docsDescription')}
        </SidebarNote>
      );
  }
  // The list of all accounts has no collapsed shape here, so an icon stands for it. This check
  // must come before the next, which would otherwise draw the full list in the narrow strip.
  if (allAccounts.isOn && !isSidebarOpen)
    return <SidebarNote isSidebarOpen={false} icon={Layers} title={t('sidebar.allAccounts')} />;
  if (allAccounts.isOn)
    return (
      <UnifiedAccountsList
        listings={allAccounts.listings}
        selectedBucket={selectedBucket}
        onSelect={allAccounts.openBucket}
      />
    );
  // Past this line `list.buckets` can be used as names.
  if (list.state !== 'listed') return <BucketListState list={list} isSidebarOpen={isSidebarOpen} />;
  return (
    <BucketRows
      names={list.buckets}
      selected={selectedBucket}
      isSidebarOpen={isSidebarOpen}
      onSelect={onSelectBucket}
    />
  );
}
