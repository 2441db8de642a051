export { freshToken, useOpenRequest } from './freshToken.ts';
export { tellNotHereYet } from './unbuilt/notHereYet.ts';
export { sendWindowEvent, subscribeWindowEvent, type WindowEvents } from './windowEvents.ts';
export type { NavigateWorkspace, WorkspaceMode, WorkspaceRequest } from './workspaces.ts';
