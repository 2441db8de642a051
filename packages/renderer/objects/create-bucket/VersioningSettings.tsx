/*
 * Shows two switches that depend on each other and passes each change up through onChange, keeping
 * no state of its own. The versioning switch is locked while Object Lock is on, and the Object
 * Lock switch is locked until versioning is on. Turning both off therefore goes in order: Object
 * Lock first, then versioning.
 */
import { useProviderCapabilities } from '../../connections/index.ts';
import type { SettingsProps } from './bucketForm.ts';
import { SettingSection } from './SettingSection.tsx';
import { SwitchField } from './SwitchField.tsx';

/** Whether the new bucket keeps what is overwritten and deleted. */
export function VersioningSettings({ form, onChange }: SettingsProps) {
  // The gate is asked separately for each capability, so a provider may have versioning and yet
  // lack Object Lock.
  const { gate } = useProviderCapabilities();
  // The section's summary tests Object Lock first: as it needs versioning, that flag alone is
  // enough for "Both on".
  const { versioningEnabled, objectLockEnabled } = form;
  return (
    <SettingSection
      title="Versioning and Object Lock"
      value={objectLockEnabled ? 'Both on' : versioningEnabled ? 'Versioning on' : 'Off'}
    >
      <SwitchField
        label="Enable Object Versioning"
        help="Keep a history of all versions of your objects. Required if you plan to use Object Lock."
        gate={gate('versioning')}
        checked={versioningEnabled}
        disabled={objectLockEnabled}
        onChange={(checked) => onChange({ versioningEnabled: checked })}
      />
      <SwitchField
        label="Enable Object Lock"
        help="Prevent objects from being deleted or overwritten. Requires Versioning. Permanent setting."
        info={
          <>
            <strong>Important:</strong> Object Lock requires Bucket Versioning. This setting is permanent and
            cannot be disabled after bucket creation. It helps prevent objects from being deleted or
            overwritten for a fixed amount of time or indefinitely.
          </>
        }
        gate={gate('objectLock')}
        checked={objectLockEnabled}
        disabled={!versioningEnabled}
        onChange={(checked) => onChange({ objectLockEnabled: checked })}
      />
    </SettingSection>
  );
}
