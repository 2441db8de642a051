/*
 * Shows a switch for accepting the charges of one bucket, drawn from the stored consent, and saves
 * each turn of it. The outcome becomes a message to the user, and a failed reading is explained
 * below the switch.
 */
import { FieldHint } from '../../ui/index.ts';
import { SettingSwitch } from '../setting/SettingSwitch.tsx';
import { useSettingChange } from '../setting/useSettingChange.ts';
import { useChargeConsent, useSetChargeConsent } from './useChargeConsent.ts';

/** Lets the user accept the charges of a bucket whose requesters pay. It does not change the bucket. */
export function ChargeConsent({ bucketName }: { bucketName: string }) {
  // Until this has succeeded the switch shows as off, and after an error it is disabled, as the
  // present consent is not known.
  const reading = useChargeConsent(bucketName);
  const setConsent = useSetChargeConsent();
  const saving = useSettingChange(
    async (accepted: boolean) => {
      // Awaited first, so that neither message is given for a consent that was not saved.
      await setConsent({ bucketName, accepted });
      return accepted
        ? {
            title: 'Requester Pays requests enabled',
            message: 'Corvane will add the requester acknowledgement to this bucket for this session.',
          }
        : {
            title: 'Requester charges stopped',
            message: 'Corvane will no longer accept charges for this bucket.',
          };
    },
    { title: 'Could not update charge consent' },
  );
  return (
    <SettingSwitch
      title="Accept requester charges in Corvane"
      description="Session only. Applies to every supported S3 command for this bucket and clears on sign-out/restart."
      isOn={reading.isSuccess && reading.data.accepted}
      isPending={reading.isPending || saving.isPending}
      disabled={reading.isError}
      onChange={saving.run}
    >
      {reading.isError && <FieldHint variant="error">{reading.error.message}</FieldHint>}
    </SettingSwitch>
  );
}
