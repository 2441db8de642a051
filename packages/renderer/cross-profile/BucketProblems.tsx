/*
 * Reads the buckets of both chosen profiles and shows one notice for those that failed, with a
 * button to retry. Without a failure it renders nothing.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { useStore } from 'zustand';
import { nameAmong, savedAccountsStore } from '../connections/index.ts';
import { useAccountBuckets } from '../objects/index.ts';
import { InlineNotice, NoticeButton } from '../ui/index.ts';

/** Says of which chosen profiles no buckets can be suggested, and why. Any name can be typed all the same. */
export function BucketProblems({ accountIds: [sourceId, destinationId] }: { accountIds: [string, string] }) {
  const accounts = useStore(savedAccountsStore, (state) => state.accounts);
  const source = accounts.find(({ id }) => id === sourceId);
  // Stays undefined when both sides use the same profile, so its error is not listed twice.
  const destination = accounts.find(({ id }) => id === destinationId && id !== sourceId);
  // Both hooks run in every render, even without an account, and keep the order of the accounts
  // below.
  const readings = [useAccountBuckets(source), useAccountBuckets(destination)];
  const problems = [source, destination].flatMap((account, index) => {
    const { error } = readings[index]!;
    return account && error ? [`${visibleName(nameAmong(accounts, account))}: ${error.message}`] : [];
  });
  if (problems.length === 0) return null;
  return (
    <InlineNotice variant="warning">
      Some profiles could not enumerate buckets: {problems.join(' · ')}
      <NoticeButton
        loading={readings.some(({ isFetching }) => isFetching)}
        onClick={() => {
          // Leaves a reading that succeeded alone.
          for (const { error, refetch } of readings) if (error) void refetch();
        }}
      >
        Try again
      </NoticeButton>
    </InlineNotice>
  );
}
