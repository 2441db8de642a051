import { hasExpired, requestProfileAuthentication } from '../../connections/index.ts';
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
      {hasExpired(account) ? (
        <NoticeButton onClick={() => requestProfileAuthentication(account.authMethod, account)}>
          {t('sidebar.unified.signInAgain')}
        </NoticeButton>
      ) : (
        <NoticeButton onClick={readAgain}>{t('sidebar.unified.tryAgain')}</NoticeButton>
      )}
    </InlineNotice>
  );
}
