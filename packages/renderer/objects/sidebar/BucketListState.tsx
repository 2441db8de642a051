/*
 * Picks what the sidebar shows in place of a bucket list: a spinner, a failure with its reason, a
 * choice of sign-in methods, or a note with a button to create a bucket. The checks run in order
 * and each returns, so the last note takes what the earlier ones let through. The buttons only
 * send a request on to other code and keep no state here.
 */
import { CircleAlert } from 'lucide-react';
import { AuthMethodIcon, requestProfileAuthentication } from '../../connections/index.ts';
import { BucketIcon, Button, Spinner } from '../../ui/index.ts';
import { sendWindowEvent, useTranslation } from '../../window/index.ts';
import type { BucketList } from '../bucket-list/useBucketList.ts';
import { SidebarNote } from './SidebarNote.tsx';

interface Props {
  /**
   * Leaving out `listed` makes the caller deal with that state before it can render this.
   */
  list: Exclude<BucketList, { state: 'listed' }>;
  isSidebarOpen: boolean;
}

/** Says why the sidebar lists no buckets, and offers to sign in when nobody is. */
export function BucketListState({ list, isSidebarOpen }: Props) {
  const { t } = useTranslation();
  // `list` is never reassigned, so TypeScript narrows it along with `state`. That is what makes
  // `list.isOffline` and `list.reason` available in the failed branch.
  const { state } = list;
  // In a closed sidebar the text is hidden from view but stays in the page for screen readers.
  if (state === 'loading')
    return (
      <div
        role="status"
        className="flex animate-appear-late items-center justify-center gap-2 py-6 text-muted"
      >
        <Spinner />
        <span className={isSidebarOpen ? undefined : 'sr-only'}>{t('sidebar.loadingBuckets')}</span>
      </div>
    );
  if (state === 'failed')
    return (
      <SidebarNote
        isSidebarOpen={isSidebarOpen}
        role="alert"
        icon={CircleAlert}
        title={t(list.isOffline ? 'sidebar.waitingForNetwork' : 'sidebar.toast.refreshFailed')}
      >
        {list.reason}
      </SidebarNote>
    );
  // The welcome is shown only in an open sidebar. When the sidebar is closed, `signed-out` goes on
  // to the note below and gets the `sidebar.loginToView` title.
  if (state === 'signed-out' && isSidebarOpen) return <Welcome />;
  return (
    <SidebarNote
      isSidebarOpen={isSidebarOpen}
      icon={BucketIcon}
      title={t(state === 'empty' ? 'sidebar.noBuckets' : 'sidebar.loginToView')}
      action={
        <Button
          variant="outline"
          onClick={() => sendWindowEvent('mirelo:sidebar-action', { action: 'create-bucket' })}
        >
          {t('sidebar.createBucket')}
        </Button>
      }
    >
      {t('sidebar.createToStart')}
    </SidebarNote>
  );
}

/**
 * The order here is the order of the buttons. `as const` keeps each method and label key a literal
 * type instead of a plain string.
 */
const signIns = [
  { method: 'sso', labelKey: 'sidebar.useSso' },
  { method: 'accessKey', labelKey: 'sidebar.useAccessKeys' },
  { method: 'cli', labelKey: 'sidebar.browserCliLogin' },
] as const;

function Welcome() {
  const { t } = useTranslation();
  return (
    <section className="flex animate-appear-late flex-col px-4 py-6 text-center">
      <h3 className="font-semibold text-base">{t('sidebar.welcome')}</h3>
      <p className="mt-1 mb-4 text-balance text-muted">{t('sidebar.chooseAuth')}</p>
      <div className="flex flex-col gap-2">
        {signIns.map(({ method, labelKey }) => (
          <Button key={method} variant="outline" onClick={() => requestProfileAuthentication(method)}>
            <AuthMethodIcon method={method} />
            {t(labelKey)}
          </Button>
        ))}
      </div>
    </section>
  );
}
