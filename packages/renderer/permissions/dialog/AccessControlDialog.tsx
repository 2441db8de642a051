/*
 * Puts the five access settings of a bucket into one tabbed dialog and guards the ways out of it.
 * Closing is refused during a save, then asks about a form being filled in, then about unsaved
 * edits in the shared store. Changing tabs asks about the form alone, as stored edits outlast the
 * change.
 */
import { FileKey, FileText, Globe, ListChecks, ShieldBan, ShieldCheck } from 'lucide-react';
import { type SettingTab, TabbedDialog } from '../../bucket-settings/index.ts';
import { askToConfirm } from '../../ui/index.ts';
import {
  accessEditsStore,
  confirmDiscardInspectorChanges,
  type ToolDialogProps,
} from '../../window/index.ts';
import { AclTab } from '../acl/AclTab.tsx';
import { BucketPolicyTab } from '../bucket-policy/BucketPolicyTab.tsx';
import { CorsTab } from '../cors/CorsTab.tsx';
import { IamPolicyTab } from '../iam-policy/IamPolicyTab.tsx';
import { PublicAccessTab } from '../public-access-block/PublicAccessTab.tsx';

/**
 * The tuple type demands at least one tab. `value` is what a caller passes as `tab` to open a
 * certain one.
 */
const accessControlTabs: [SettingTab, ...SettingTab[]] = [
  { value: 'acl', label: 'ACL', icon: ListChecks, capability: 'acl', Section: AclTab },
  {
    value: 'bucket-policy',
    label: 'Bucket Policy',
    icon: FileText,
    capability: 'bucketPolicy',
    Section: BucketPolicyTab,
  },
  { value: 'iam-policy', label: 'IAM Policy', icon: FileKey, capability: 'iamPolicy', Section: IamPolicyTab },
  {
    value: 'public-access-block',
    label: 'Public Access',
    icon: ShieldBan,
    capability: 'publicAccessBlock',
    Section: PublicAccessTab,
  },
  { value: 'cors', label: 'CORS', icon: Globe, capability: 'cors', Section: CorsTab },
];

/** Who may reach a bucket. What is edited in one tab stays while another is shown. */
export function AccessControlDialog({ onOpenChange, ...dialog }: ToolDialogProps) {
  const close = async () => {
    if (accessEditsStore.getState().saving.length > 0) return;
    // The order matters: a "no" to the first question ends it, and the second is not asked.
    if ((await confirmLossOfForm()) && (await confirmDiscardInspectorChanges({ place: 'access' })))
      onOpenChange(false);
  };
  return (
    <TabbedDialog
      {...dialog}
      onOpenChange={(open) => open || void close()}
      icon={ShieldCheck}
      title="Access Control -"
      description="Manage access to your bucket using ACLs, Bucket Policies, or generate IAM Policies."
      tabs={accessControlTabs}
      tabsLabel="Access control sections"
      mayLeaveTab={confirmLossOfForm}
    />
  );
}

/** A statement or a grant that is being filled in is not among the unsaved edits yet. */
async function confirmLossOfForm(): Promise<boolean> {
  // Looks in the page itself, as such a form's content is not in the store. A form takes part by
  // having `data-typed`, and its `aria-label` supplies the name in the question, as in "New
  // Statement".
  const form = document.querySelector('[role=dialog] form[data-typed]');
  if (!form) return true;
  return askToConfirm({
    title: 'Discard changes?',
    message: `You have not finished "${form.getAttribute('aria-label')}". Discard it and continue? Cancel to keep editing.`,
    confirmLabel: 'Discard changes',
  });
}
