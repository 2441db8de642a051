import type { ComponentType } from 'react';
import type { WorkspaceProps } from './workspaces.ts';

/** What a tab of Build is given; it takes what it needs. */
export interface BuildTabProps
  extends Pick<WorkspaceProps, 'selectedBucket' | 'currentPath' | 'onNavigate' | 'onOpenTool'> {
  /** The table bucket that the user opened, if any; the same again comes as a new one. */
  tableBucket: { arn: string } | undefined;
}

/** A tab of the Build workspace, as a file named `*.buildTab.ts` exports it. */
export interface BuildTab {
  section: BuildSection;
  /** Loaded when it is first shown. */
  component: ComponentType<BuildTabProps>;
}

/** The tabs of Build, in their order. */
export const buildSections = {
  lakehouse: 'Lakehouse',
  publish: 'Publish',
  retrieval: 'AI retrieval',
  pipelines: 'Pipelines',
} as const;
export type BuildSection = keyof typeof buildSections;
