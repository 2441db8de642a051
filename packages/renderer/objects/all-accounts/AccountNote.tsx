import { requestProfileAuthentication, type SavedAccount } from '../../connections/index.ts';
import { InlineNotice, NoticeButton } from '../../ui/index.ts';
import { useTranslation } from '../../window/index.ts';
import type { AccountListing } from './useUnifiedBuckets.ts';

/** Says why an account's buckets could not be read, with a way to get them, or that it has none. */
export function AccountNote({ listing: { account, failure, readAgain } }: { listing: AccountListing }) {
  const { t } = useTranslation();
  if (failure === undefined)
    return <p className="py-1 pr-2 pl-8 text-muted">{t('sidebar.unified.noBuckets')}</p>;
  return (
    <InlineNotice variant="danger" className="mb-1">
      {failure}
      <div className="flex flex-wrap gap-x-2">
        <NoticeButton onClick={readAgain}>{t('sidebar.tryAgain')}</NoticeButton>
        {canBeRenewed(account) && (
          <NoticeButton onClick={() => requestProfileAuthentication(account.authMethod, account)}>
            {t('sidebar.unified.signInAgain')}
          </NoticeButton>
        )}
      </div>
    </InlineNotice>
  );
}

/** Whether a new sign-in can help: to a session that may have ended, or to a server whose secret is not stored. */
function canBeRenewed({ authMethod, endpointUrl, hasSecret }: SavedAccount): boolean {
  return authMethod !== 'accessKey' || (endpointUrl !== undefined && hasSecret === false);
}
