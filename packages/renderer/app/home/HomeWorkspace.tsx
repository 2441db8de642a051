/*
 * Puts the start page together from its sections and passes navigation down to them. It holds no
 * state of its own: the sections read the mode, profile and Region from the shared stores, while
 * the selected bucket and both callbacks come from the parent. Only the capability directory opens
 * tools; the other sections navigate or send window events.
 */
import { useStore } from 'zustand';
import { credentialsStore } from '../../connections/index.ts';
import { CostScanSuggestion } from '../../cost/index.ts';
import { BucketIcon, Button } from '../../ui/index.ts';
import { interfaceModeStore, type NavigateWorkspace } from '../../window/index.ts';
import { CapabilityDirectory } from './CapabilityDirectory.tsx';
import { EssentialsBanner } from './EssentialsBanner.tsx';
import { HomeHeader } from './HomeHeader.tsx';
import { QuickActions } from './QuickActions.tsx';
import { WorkspaceOverview } from './WorkspaceOverview.tsx';

interface HomeWorkspaceProps {
  /**
   * Undefined stands for no bucket, which leaves it out of the header and drops the "Continue
   * with" section.
   */
  selectedBucket: string | undefined;
  onNavigate: NavigateWorkspace;
  onOpenTool(tool: string): void;
}

/** The start page: common tasks, the workspaces, and everything that the program can do. */
export function HomeWorkspace({ selectedBucket, onNavigate, onOpenTool }: HomeWorkspaceProps) {
  const { firstRunBuild, origin } = useStore(interfaceModeStore);
  // Selecting a boolean instead of the list means that a change from 3 to 4 buckets does not
  // redraw the page.
  const hasBuckets = useStore(credentialsStore, ({ buckets }) => buckets.length > 0);
  return (
    <div data-testid="home-workspace" className="@container mx-auto flex max-w-304 flex-col gap-7 px-8 py-7">
      <HomeHeader selectedBucket={selectedBucket} />
      <div className="flex flex-col gap-2 empty:hidden">
        <CostScanSuggestion firstRunBuild={firstRunBuild} origin={origin} hasBuckets={hasBuckets} />
        <EssentialsBanner />
      </div>
      <QuickActions onNavigate={onNavigate} />
      <WorkspaceOverview onNavigate={onNavigate} />
      {selectedBucket !== undefined && (
        <section className="flex items-center gap-3 rounded-lg bg-canvas p-3">
          <BucketIcon aria-hidden className="mt-0.5 size-4 shrink-0 self-start text-accent" />
          <div className="min-w-0 flex-1">
            <h2 className="truncate font-semibold">Continue with {selectedBucket}</h2>
            <p className="text-muted">
              The active account, region, and bucket remain selected when you change workspaces.
            </p>
          </div>
          <Button onClick={() => onNavigate('browse')}>Open bucket</Button>
        </section>
      )}
      <CapabilityDirectory onNavigate={onNavigate} onOpenTool={onOpenTool} />
      <p className="text-muted text-xs">
        Transfers, sync jobs, and notifications continue running when you move between workspaces.
      </p>
    </div>
  );
}
