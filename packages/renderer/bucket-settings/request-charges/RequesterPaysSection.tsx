/*
 * Shows who pays for a bucket's requests, with a switch to change it and a warning about what that
 * does to other clients. Accepting the charges is a separate matter, offered in two cases: when
 * the reading shows that requesters pay, and when the payer could not be read for want of
 * permission or for an unknown reason. The second case matters to users of somebody else's bucket,
 * who may have to pay without being able to see the setting.
 */
import type { Payer } from '@corvane/bridge/bucket-settings/requestCharges.ts';
import { problemOf } from '../../failures/index.ts';
import { InlineNotice } from '../../ui/index.ts';
import { SettingChanges } from '../setting/SettingChanges.tsx';
import { SettingReading } from '../setting/SettingReading.tsx';
import { SettingSwitch } from '../setting/SettingSwitch.tsx';
import { StateBadge } from '../setting/StateBadge.tsx';
import { useSettingChange } from '../setting/useSettingChange.ts';
import { ChargeConsent } from './ChargeConsent.tsx';
import { useBucketRequestPayment, usePutBucketRequestPayment } from './useBucketRequestPayment.ts';

/** Who pays for a bucket's requests. Whoever may not ask can still accept the charges. */
export function RequesterPaysSection({ bucketName }: { bucketName: string }) {
  // Used twice below: its failure decides whether the consent is offered without a known payer,
  // and the same reading then draws the setting or its error.
  const reading = useBucketRequestPayment(bucketName);
  return (
    <div className="grid gap-4">
      {reading.isLoadingError && ['permission', 'unknown'].includes(problemOf(reading.error)) && (
        <>
          <p>
            Only the bucket’s owner can see who pays for requests. If requesters pay, accept the charges to
            use the bucket.
          </p>
          <ChargeConsent bucketName={bucketName} />
        </>
      )}
      <SettingReading
        reading={reading}
        what="Requester Pays setting"
        permission="s3:GetBucketRequestPayment"
        loadingText="Loading..."
      >
        {({ payer }) => (
          <>
            <SettingChanges>
              <PayerSwitch bucketName={bucketName} payer={payer} />
            </SettingChanges>
            <InlineNotice
              variant="warning"
              title={payer === 'Requester' ? 'Active behavior' : 'Before you enable this'}
            >
              With Requester Pays on, S3 rejects every request that doesn't include the{' '}
              <code className="font-mono text-code">x-amz-request-payer: requester</code> header. Anonymous
              GETs without that flag stop working. Corvane can add it consistently to lists, previews,
              downloads, searches, and signed requests after the explicit session consent below.
            </InlineNotice>
            {payer === 'Requester' && <ChargeConsent bucketName={bucketName} />}
          </>
        )}
      </SettingReading>
    </div>
  );
}

/**
 * Turns the payer into an on/off switch and back. It sits apart from the section so that its hooks
 * run only once a payer is known.
 */
function PayerSwitch({ bucketName, payer }: { bucketName: string; payer: Payer }) {
  const put = usePutBucketRequestPayment();
  const saving = useSettingChange(async (isOn: boolean) => {
    // On means "Requester", off means "BucketOwner". If this fails, the message below is never
    // returned.
    await put({ bucketName, payer: isOn ? 'Requester' : 'BucketOwner' });
    return {
      title: 'Updated',
      message: isOn ? 'Requesters now pay for downloads and requests' : 'Bucket owner now pays (default)',
    };
  });
  // Follows the payer that was read, not the click, so a failed change leaves the value as it was.
  const isOn = payer === 'Requester';
  return (
    <SettingSwitch
      title="Requester Pays"
      description="When enabled, the requester (not the bucket owner) is charged for download bandwidth and request costs. Storage costs always remain with the owner."
      badge={<StateBadge isOn={isOn}>{isOn ? 'Requester pays' : 'Bucket owner pays'}</StateBadge>}
      isOn={isOn}
      isPending={saving.isPending}
      onChange={saving.run}
    />
  );
}
