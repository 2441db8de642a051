import type { PermissionsTab } from '../../window/index.ts';

/** What each of the Inspector's permission cards is given. */
export interface AccessCardProps {
  bucketName: string;
  /** Leads to the dialog that can do more. It asks before unsaved edits are lost. */
  openFullEditor: (tab: PermissionsTab) => void;
}
