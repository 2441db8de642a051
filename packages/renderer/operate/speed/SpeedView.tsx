/*
 * Puts the three panels on speed and sharing together and hands each what it needs of the
 * workspace, the profile and the Region. It keeps no state of its own. Without a selected bucket
 * all panels still show, and each deals with that itself.
 */
import { useStore } from 'zustand';
import { credentialsStore, useEffectiveRegion } from '../../connections/index.ts';
import { DeepLinkPanel } from '../../objects/index.ts';
import type { WorkspaceProps } from '../../window/index.ts';
import { WorkbenchPanel } from '../../workbench/index.ts';
import { LargeBuckets } from './LargeBuckets.tsx';
import { TransferEngine } from './TransferEngine.tsx';

/** What makes large buckets and long transfers bearable. */
export function SpeedView({ selectedBucket, currentPath, onOpenTool }: WorkspaceProps) {
  // Selects the name alone, so other changes in the credentials store do not render this view
  // again.
  const profile = useStore(credentialsStore, (state) => state.profileName);
  const region = useEffectiveRegion();
  return (
    <>
      <LargeBuckets bucketName={selectedBucket} onOpenTool={onOpenTool} />
      <WorkbenchPanel
        panel="deep-links"
        title="Deep links"
        description="Bring others to the folder that Browse shows, in their own Corvane."
      >
        <DeepLinkPanel bucket={selectedBucket ?? ''} prefix={currentPath} profile={profile} region={region} />
      </WorkbenchPanel>
      <TransferEngine hasBucket={selectedBucket !== undefined} onOpenTool={onOpenTool} />
    </>
  );
}
