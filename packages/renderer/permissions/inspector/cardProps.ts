import type { PermissionsTab } from '../../window/index.ts';

/** Lets the last part of a column, an editor of JSON, take all the height that the Inspector has left. */
export const fillsInspector = 'flex h-full flex-col *:last:flex-1';

/** What each of the Inspector's permission cards is given. */
export interface AccessCardProps {
  bucketName: string;
  /** Leads to the dialog that can do more. It asks before unsaved edits are lost. */
  openFullEditor: (tab: PermissionsTab) => void;
}
