/*
 * Shows the Object Lock state and default retention of a bucket and lets the user change them. The
 * outer component reads the configuration, and the inner one holds the draft, whether the form is
 * open and the retention that waits for consent. With the lock enabled, a valid form is saved at
 * once; otherwise its retention is put into asked, and EnableObjectLockDialog has to be confirmed
 * first. Both ways run the same change, which drops the draft and closes the form only after
 * success.
 */
import type {
  DefaultRetention,
  ObjectLockConfiguration,
} from '@corvane/bridge/bucket-settings/objectLock.ts';
import { LockKeyhole } from 'lucide-react';
import { useState } from 'react';
import { Button } from '../../ui/index.ts';
import type { OpenTool } from '../../window/index.ts';
import { NoSetting } from '../setting/NoSetting.tsx';
import { SettingChanges } from '../setting/SettingChanges.tsx';
import { SettingReading } from '../setting/SettingReading.tsx';
import { SettingStatus } from '../setting/SettingStatus.tsx';
import { StateBadge } from '../setting/StateBadge.tsx';
import { useFocusAfterWork } from '../setting/useFocusAfterWork.ts';
import { useSettingChange } from '../setting/useSettingChange.ts';
import { EnableObjectLockDialog } from './EnableObjectLockDialog.tsx';
import { RetentionForm } from './RetentionForm.tsx';
import { describePeriod, draftOf, type RetentionDraft } from './retentionDraft.ts';
import { useObjectLockConfiguration, usePutObjectLockConfiguration } from './useObjectLockConfiguration.ts';

interface SectionProps {
  bucketName: string;
  openTool: OpenTool;
}

/** For how long new objects of a bucket are kept from being deleted. Mount it anew for each bucket. */
export function ObjectLockSection(props: SectionProps) {
  const reading = useObjectLockConfiguration(props.bucketName);
  return (
    <SettingReading
      reading={reading}
      what="Object Lock configuration"
      permission="s3:GetBucketObjectLockConfiguration"
      capability="objectLock"
      loadingText="Loading Object Lock config..."
    >
      {({ configuration }) => (
        <SettingChanges>
          <ObjectLock {...props} configuration={configuration} />
        </SettingChanges>
      )}
    </SettingReading>
  );
}

interface Props extends SectionProps {
  /**
   * Null stands for a bucket without Object Lock. A lock without a default retention is a
   * configuration that lacks the rule.
   */
  configuration: ObjectLockConfiguration | null;
}

function ObjectLock({ bucketName, openTool, configuration }: Props) {
  const [isOpen, setIsOpen] = useState(false);
  // Undefined until the user types, and the form then shows the stored retention. It outlives the
  // form, so closing and reopening brings back what was typed.
  const [draft, setDraft] = useState<RetentionDraft>();
  /** What is to be saved once the user has agreed to Object Lock itself. */
  const [asked, setAsked] = useState<DefaultRetention>();
  const put = usePutObjectLockConfiguration();
  const saving = useSettingChange(async (defaultRetention: DefaultRetention) => {
    // If this throws, the lines below are skipped, and the form stays open with its draft for
    // another try.
    await put({ bucketName, defaultRetention });
    // Without this, the next opening would show the old draft instead of the retention as it is
    // stored by then.
    setDraft(undefined);
    setIsOpen(false);
    return { title: 'Saved', message: 'Object Lock configuration updated' };
  });
  // The button is disabled during a save and cannot keep the focus meanwhile, hence the ref that
  // this hook provides.
  const editButton = useFocusAfterWork(saving.isPending);
  const toggle = () => {
    // An earlier failure would otherwise still be there when the form is opened again. The draft
    // is left alone on purpose of Cancel, which uses this function too.
    saving.clearProblem();
    setIsOpen(!isOpen);
  };
  const isEnabled = configuration?.objectLockEnabled === 'Enabled';
  // Can be missing even with the lock enabled. The button then says Configure, and the form begins
  // with Governance and two empty fields.
  const retention = configuration?.rule?.defaultRetention;

  return (
    <>
      <SettingStatus
        title="Object Lock (WORM)"
        badge={<StateBadge isOn={isEnabled}>{isEnabled ? 'Enabled' : 'Not Configured'}</StateBadge>}
        action={
          <Button
            ref={editButton}
            variant="outline"
            aria-expanded={isOpen}
            disabled={saving.isPending}
            onClick={toggle}
          >
            {retention ? 'Edit' : 'Configure'}
          </Button>
        }
      >
        {retention ? (
          <p className="text-muted">
            Mode: <strong className="text-ink">{retention.mode}</strong> — {describePeriod(retention)}
          </p>
        ) : (
          isEnabled && <p className="text-muted">New files are not locked by themselves.</p>
        )}
      </SettingStatus>
      {!configuration && !isOpen && (
        <NoSetting icon={LockKeyhole}>
          This bucket has no Object Lock, which keeps files from being deleted for a time. It can be switched
          on here if the bucket has versioning, and never off again.
        </NoSetting>
      )}
      {isOpen && (
        <RetentionForm
          draft={draft ?? draftOf(retention)}
          onDraft={setDraft}
          saving={saving}
          onSave={isEnabled ? saving.run : setAsked}
          onCancel={toggle}
        />
      )}
      {asked && (
        <EnableObjectLockDialog
          bucketName={bucketName}
          retention={asked}
          openTool={openTool}
          onClose={() => setAsked(undefined)}
          onConfirm={() => {
            // The dialog goes away before the request starts, so progress and failure appear in
            // the form, which is still open behind it. The next line still has the value, since
            // asked is a constant of this render.
            setAsked(undefined);
            void saving.run(asked);
          }}
        />
      )}
    </>
  );
}
