/*
 * Shows the Block Public Access flags of a bucket as a form of checkboxes with a footer to cancel
 * or save. The settings are read first; the form then hands them to usePublicAccessEditor, the
 * same hook that drives the card of switches, so both edit and save in the same way and differ in
 * wording and layout. Saving is possible only with unsaved edits and a profile that isn't
 * read-only.
 */
import { SettingChanges, type SettingTabProps, TabFooter } from '../../bucket-settings/index.ts';
import { Button, Checkbox, InlineNotice, Label } from '../../ui/index.ts';
import { useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { UnsavedChangesBar } from '../editing/UnsavedChangesBar.tsx';
import { PublicAccessReading } from './PublicAccessReading.tsx';
import type { PublicAccessFlag } from './publicAccessSwitches.ts';
import { type ReadPublicAccess, usePublicAccessEditor } from './usePublicAccessEditor.ts';

/**
 * The wording for one checkbox. Its label is put together from the parts: which 'any' with grants
 * 'public bucket policies' ends in "granted through any public bucket policies".
 */
interface Box {
  flag: PublicAccessFlag;
  /**
   * Links the checkbox to its label, and with -description added, to the text below it. These ids
   * are fixed, so two of these forms on one page would clash.
   */
  id: string;
  /** Which of the grants it is about, and how these are given. */
  which: 'new' | 'any';
  grants: string;
  description: string;
}

/**
 * The flags come in pairs, one pair for ACLs and one for bucket policies. Within a pair, 'new'
 * refuses grants still to be made, and 'any' also takes the effect from those that already exist.
 */
const boxes: Box[] = [
  {
    flag: 'BlockPublicAcls',
    id: 'block-public-acls',
    which: 'new',
    grants: 'access control lists (ACLs)',
    description:
      'S3 will block public access permissions applied to newly created buckets or objects, and prevent the creation of new public access ACLs for existing buckets and objects.',
  },
  {
    flag: 'IgnorePublicAcls',
    id: 'ignore-public-acls',
    which: 'any',
    grants: 'access control lists (ACLs)',
    description: 'S3 will ignore all public ACLs on a bucket and any objects that it contains.',
  },
  {
    flag: 'BlockPublicPolicy',
    id: 'block-public-policy',
    which: 'new',
    grants: 'public bucket policies',
    description: 'S3 will block new bucket policies that grant public access to the bucket and objects.',
  },
  {
    flag: 'RestrictPublicBuckets',
    id: 'restrict-public-buckets',
    which: 'any',
    grants: 'public bucket policies',
    description: 'S3 will ignore public and cross-account access for buckets with public policies.',
  },
];

/** What a bucket refuses of rights for everybody. */
export function PublicAccessTab({ bucketName, onClose }: Pick<SettingTabProps, 'bucketName' | 'onClose'>) {
  return (
    <PublicAccessReading bucketName={bucketName}>
      {(read) => <PublicAccessForm {...read} onClose={onClose} />}
    </PublicAccessReading>
  );
}

/**
 * Separate from the tab because the editor hook can run only once there are settings to give it.
 * onClose is split off so that the rest is just what the hook expects from the reading.
 */
function PublicAccessForm({ onClose, ...read }: ReadPublicAccess & { onClose: () => void }) {
  const { flags, change, isDirty, discard, save, isSaving, problem } = usePublicAccessEditor({
    ...read,
    outcome: { title: 'Success', message: 'Public access settings updated.' },
    failureTitle: 'Error',
  });
  // Disables only the save button. The boxes can still be ticked, but the change can't be sent.
  const isReadOnly = useReadOnlyProfileGuard();
  // A box counts as on only when the checkbox reports exactly true, so any other state it may
  // report is stored as off. Cancel calls onClose and nothing else; dropping the edits is left to
  // the bar for unsaved changes, which appears once something differs.
  return (
    <>
      <InlineNotice variant="warning" title="Public access takes precedence">
        Public Access settings override ACLs and bucket policies. Blocking public access is recommended for
        most buckets.
      </InlineNotice>
      <SettingChanges>
        {boxes.map(({ flag, id, which, grants, description }) => (
          <div key={flag} className="flex items-start gap-2.5">
            <Checkbox
              id={id}
              aria-describedby={`${id}-description`}
              className="mt-0.5"
              checked={flags[flag]}
              onCheckedChange={(checked) => change(flag, checked === true)}
            />
            <div className="grid gap-0.5">
              <Label htmlFor={id} className="inline">
                Block public access to buckets and objects granted through <em>{which}</em> {grants}
              </Label>
              <p id={`${id}-description`} className="text-muted">
                {description}
              </p>
            </div>
          </div>
        ))}
      </SettingChanges>
      <TabFooter problem={problem && <InlineNotice variant="danger">{problem}</InlineNotice>}>
        {isDirty && <UnsavedChangesBar label="public access" onDiscard={discard} />}
        <Button variant="outline" className="ml-auto" disabled={isSaving} onClick={onClose}>
          Cancel
        </Button>
        <Button
          disabled={isReadOnly || !isDirty}
          loading={isSaving}
          loadingText="Saving changes…"
          onClick={save}
        >
          Save Changes
        </Button>
      </TabFooter>
    </>
  );
}
