import { useSyncExternalStore } from 'react';
import { useStore } from 'zustand';
import { useProviderCapabilities } from '../../connections/index.ts';
import { inspectorStore } from '../../window/index.ts';

/** What the window must have in pixels for the policy and what is known of the bucket side by side. */
const POLICY_SIDE_BY_SIDE_MIN_WIDTH = 760;

const isWindowWide = () => window.innerWidth >= POLICY_SIDE_BY_SIDE_MIN_WIDTH;
const onResize = (tell: () => void) => {
  window.addEventListener('resize', tell);
  return () => window.removeEventListener('resize', tell);
};

/** Whether the bucket's policy has the whole Inspector: the user wants it so, and there is room. */
export function useIsPolicyAlone(): boolean {
  const isWanted = useStore(
    inspectorStore,
    ({ permissionsTab, policyLayout }) => permissionsTab === 'policy' && policyLayout === 'side-by-side',
  );
  const isWide = useSyncExternalStore(onResize, isWindowWide);
  const { gate } = useProviderCapabilities();
  return isWanted && isWide && gate('bucketPolicy').state !== 'blocked';
}
