/*
 * Draws the heading of one account's section: sign-in method, name, a check mark for the active
 * account, and at the right end the state of its listing. It stays at the top while its buckets
 * scroll by.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Check } from 'lucide-react';
import { AuthMethodIcon, describeAccount } from '../../connections/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { Spinner } from '../../ui/index.ts';
import { useTranslation } from '../../window/index.ts';
import type { AccountListing } from './useUnifiedBuckets.ts';

/** Says whose buckets stand below it, and how many there are. */
export function AccountHeading({ listing }: { listing: AccountListing }) {
  const { t } = useTranslation();
  // A failure wins over buckets that are still there from before: a dash then stands in place of
  // the count. Without either, the account is still being read. An empty list is an answer and
  // shows 0.
  const { account, name, isActive, buckets, failure } = listing;
  return (
    <div
      title={visibleName(`${account.label}\n${describeAccount(account)}`)}
      className="sticky top-0 z-1 flex h-7 items-center gap-2 bg-canvas px-2 text-muted text-xs"
    >
      <AuthMethodIcon method={account.authMethod} className="size-4 shrink-0" />
      <h3 className="truncate font-medium uppercase">{visibleName(name)}</h3>
      {isActive && (
        <Check
          role="img"
          aria-label={t('sidebar.unified.activeAccount')}
          className="size-3.5 shrink-0 text-accent"
        />
      )}
      <span className="ml-auto tabular-nums">
        {failure !== undefined ? '—' : buckets ? formatCount(buckets.length) : <Reading />}
      </span>
    </div>
  );
}

/**
 * The spinner has no words of its own, so hidden text tells a screen reader what is going on.
 */
function Reading() {
  const { t } = useTranslation();
  return (
    <span role="status">
      <Spinner className="size-3.5" />
      <span className="sr-only">{t('sidebar.loadingBuckets')}</span>
    </span>
  );
}
