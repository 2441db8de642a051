/** The areas of the window; one fills it at a time. */
export type WorkspaceMode = 'home' | 'browse' | 'operate' | 'build' | 'cloudfront' | 'docs' | 'legal';

/** What a workspace should show as soon as it opens. */
export interface WorkspaceRequest {
  operateView?: string | undefined;
  panel?: string | undefined;
  recipe?: string | undefined;
}

/** Switches the workspace. Answers false when the user kept unsaved edits instead, and nothing has changed then. */
export type NavigateWorkspace = (
  mode: WorkspaceMode,
  section?: string,
  request?: WorkspaceRequest,
) => Promise<boolean>;
