/*
 * Writes a job's two places in one paragraph and looks up each side's profile in the saved
 * accounts as they are now.
 */
import type { CrossProfileLocation } from '@corvane/bridge/cross-profile/transferJob.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { useStore } from 'zustand';
import { nameAmong, savedAccountsStore } from '../connections/index.ts';
import { ExactName } from '../ui/index.ts';
import type { Route } from './place.ts';

/** From where to where a job goes. Buckets of two providers may have one name, so their profiles stand before them. */
export function JobRoute({ source, destination }: Route) {
  return (
    <p className="wrap-anywhere max-h-20 overflow-y-auto">
      <PlaceName {...source} />{' '}
      <span className="inline-block max-w-full">
        → <PlaceName {...destination} />
      </span>
    </p>
  );
}

/**
 * A single object's key takes the place of the prefix. The slash after the bucket is added in any
 * case, so "photos" with "/trip/" reads "photos//trip/", and "backup" without a prefix reads
 * "backup/".
 */
function PlaceName({ accountId, bucket, prefix = '', objectKey = prefix }: CrossProfileLocation) {
  const accounts = useStore(savedAccountsStore, (state) => state.accounts);
  const account = accounts.find(({ id }) => id === accountId);
  return (
    <>
      {account && <span className="text-muted text-xs">{visibleName(nameAmong(accounts, account))} </span>}
      <ExactName name={`${bucket}/${objectKey}`} />
    </>
  );
}
