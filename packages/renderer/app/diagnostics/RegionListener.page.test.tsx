/*
 * Checks that a pushed Region reaches regionStore and that only queries bound to it are read
 * again. Two queries are in use through Screen; previewObject is fetched beforehand and has no
 * observer, so it is marked as invalidated but not read again.
 */
import { QueryClient, QueryClientProvider, useQuery } from '@tanstack/react-query';
import { expect, it } from 'vitest';
import { render } from 'vitest-browser-react';
import { regionStore } from '../../connections/index.ts';
import { answerApi } from '../../testing/index.ts';
import { RegionListener } from './RegionListener.tsx';

const reads: string[] = [];
/**
 * Never stale by age, so a second read here has to come from invalidation. push returns the new
 * length, which serves as the data.
 */
const query = (name: string) => ({
  queryKey: [name, 'photos'],
  staleTime: Number.POSITIVE_INFINITY,
  queryFn: () => reads.push(name),
});

function Screen() {
  useQuery(query('bucketList'));
  useQuery(query('awsProfiles'));
  return null;
}

it('selects the Region that was found, and reads anew what shows of it', async () => {
  let push: (region: string) => void = () => {};
  answerApi({
    onRegionUpdated: (callback) => {
      push = callback;
      return () => {};
    },
  });
  const queries = new QueryClient();
  await queries.fetchQuery(query('previewObject'));
  await render(
    <QueryClientProvider client={queries}>
      <RegionListener />
      <Screen />
    </QueryClientProvider>,
  );
  await expect.poll(() => reads).toEqual(['previewObject', 'bucketList', 'awsProfiles']);

  regionStore.getState().setRegion('us-east-1');
  push('');
  expect(regionStore.getState().region).toBe('us-east-1');
  push('eu-central-1');
  expect(regionStore.getState().region).toBe('eu-central-1');
  // Skips the first three reads; awsProfiles is not bound to the Region and must not appear.
  await expect.poll(() => reads.slice(3)).toEqual(['bucketList']);
  expect(queries.getQueryState(['previewObject', 'photos'])?.isInvalidated).toBe(true);
});
