import type { ComponentType } from 'react';

/** The areas of the window; one fills it at a time. */
export type WorkspaceMode = 'home' | 'browse' | 'operate' | 'build' | 'cloudfront' | 'docs' | 'legal';

/** What a workspace should show as soon as it opens. */
export interface WorkspaceRequest {
  operateView?: string | undefined;
  panel?: string | undefined;
  recipe?: string | undefined;
  /** What to do there, as in "create-distribution". */
  action?: string | undefined;
  /** A page of the documentation, and a heading in it. */
  page?: string | undefined;
  heading?: string | undefined;
  /** One of the legal texts. */
  document?: string | undefined;
}

/** Switches the workspace. Answers false when the user kept unsaved edits instead, and nothing has changed then. */
export type NavigateWorkspace = (
  mode: WorkspaceMode,
  section?: string,
  request?: WorkspaceRequest,
) => Promise<boolean>;

/** What every workspace is given; it takes what it needs. */
export interface WorkspaceProps {
  /** The bucket and folder that Browse shows, or showed last. */
  selectedBucket: string | undefined;
  currentPath: string;
  /** What it was asked to show, if anything; the same again comes with a new nonce. */
  section: string | undefined;
  request: (WorkspaceRequest & { nonce: number }) | undefined;
  onNavigate: NavigateWorkspace;
  onOpenTool: (tool: string, tab?: string) => void;
}

/** A workspace, as a file named `*.workspace.ts` exports it. */
export interface Workspace {
  mode: WorkspaceMode;
  /** Loaded when the window starts, unless it is `lazy`. */
  component: ComponentType<WorkspaceProps>;
}
