/*
 * Reads a bucket's logging configuration and lets the user switch it on, change it or switch it
 * off. The inner component keeps a draft apart from the stored configuration and shows the stored
 * one while there is no draft. Each change runs through one `useSettingChange`: it writes, waits
 * for the reread, and only then drops the draft, so the page moves straight from the typed values
 * to the stored ones.
 */
import type { BucketLogging } from '@corvane/bridge/bucket-settings/logging.ts';
import { useState } from 'react';
import { ReviewDeclined } from '../../requests/index.ts';
import { Button, ExactName } from '../../ui/index.ts';
import { SettingChanges } from '../setting/SettingChanges.tsx';
import { SettingReading } from '../setting/SettingReading.tsx';
import { SettingStatus } from '../setting/SettingStatus.tsx';
import { StateBadge } from '../setting/StateBadge.tsx';
import { useFocusAfterWork } from '../setting/useFocusAfterWork.ts';
import { useSettingChange } from '../setting/useSettingChange.ts';
import { type LoggingDraft, LoggingForm } from './LoggingForm.tsx';
import {
  type LogDestination,
  useBucketLogging,
  usePutBucketLogging,
  usePutBucketLoggingWithGrant,
} from './useBucketLogging.ts';

/** Where S3 logs the requests to a bucket. Mount it anew for each bucket. */
export function ServerAccessLoggingSection({ bucketName }: { bucketName: string }) {
  const reading = useBucketLogging(bucketName);
  return (
    <SettingReading
      reading={reading}
      what="logging configuration"
      permission="s3:GetBucketLogging"
      loadingText="Loading logging config..."
    >
      {({ logging }) => (
        <SettingChanges>
          <ServerAccessLogging
            bucketName={bucketName}
            logging={logging}
            untilReread={() => reading.refetch({ cancelRefetch: false })}
          />
        </SettingChanges>
      )}
    </SettingReading>
  );
}

interface Props {
  bucketName: string;
  /**
   * `null` means that logging is off.
   */
  logging: BucketLogging | null;
  /** Waits for what a change has made of it. */
  untilReread: () => Promise<unknown>;
}

function ServerAccessLogging({ bucketName, logging, untilReread }: Props) {
  // Matters while logging is off: it shows the form before there is anything stored. With logging
  // on, the form is shown anyway.
  const [isOpen, setIsOpen] = useState(false);
  // Undefined until the first edit, so the form follows the stored values until then and
  // `isUnsaved` can tell the two apart.
  const [draft, setDraft] = useState<LoggingDraft>();
  const put = usePutBucketLogging();
  const putWithGrant = usePutBucketLoggingWithGrant();
  const stored = { targetBucket: logging?.targetBucket ?? '', targetPrefix: logging?.targetPrefix ?? '' };

  const close = () => {
    setDraft(undefined);
    setIsOpen(false);
  };
  // A `null` target switches logging off and takes the plain request even if the grant is ticked,
  // since there is no target whose policy could change.
  const changing = useSettingChange(async (target: LogDestination | null) => {
    try {
      const answer =
        target && draft?.isGranting
          ? await putWithGrant({ bucketName, logging: target })
          : await put({ bucketName, logging: target });
      // Must come before `close`. Otherwise the form would show the old stored values, or the
      // section would look switched off, until the new ones arrive.
      await untilReread();
      close();
      return target
        ? { title: 'Enabled', message: describeEnabled(target.targetBucket, answer.deliveryPermission) }
        : { title: 'Disabled', message: 'Server access logging disabled' };
    } catch (error) {
      // The user declined the policy change. Returning nothing ends the change without a message,
      // and the draft stays because `close` was not reached.
      if (error instanceof ReviewDeclined) return undefined;
      throw error;
    }
  });
  const switchButton = useFocusAfterWork(changing.isPending);

  return (
    <>
      <SettingStatus
        title="Server Access Logging"
        badge={<StateBadge isOn={!!logging} />}
        action={
          <Button
            ref={switchButton}
            variant="outline"
            disabled={changing.isPending}
            onClick={() => (logging ? void changing.run(null) : setIsOpen(true))}
          >
            {logging ? 'Disable' : 'Enable'}
          </Button>
        }
      >
        <p className="text-muted">
          {logging ? (
            <>
              Target:{' '}
              <ExactName name={`${stored.targetBucket}/${stored.targetPrefix}`} className="text-ink" />
            </>
          ) : (
            'S3 can write a log of all requests to this bucket into another one.'
          )}
        </p>
      </SettingStatus>
      {(logging || isOpen) && (
        <LoggingForm
          bucketName={bucketName}
          draft={draft ?? { ...stored, isGranting: false }}
          isUnsaved={isOpen || draft !== undefined}
          onDraft={setDraft}
          saving={changing}
          onSave={changing.run}
          onDiscard={() => {
            // With logging on, the form stays visible after `close`, so an earlier failure would
            // still stand above values it has nothing to do with.
            changing.clearProblem();
            close();
          }}
        />
      )}
    </>
  );
}

function describeEnabled(
  targetBucket: string,
  permission: 'granted' | 'already-granted' | undefined,
): string {
  const enabled = 'Server access logging enabled';
  switch (permission) {
    case 'granted':
      return `${enabled}; log delivery permission added to the ${targetBucket} bucket policy`;
    case 'already-granted':
      return `${enabled}; the target bucket policy already allowed log delivery`;
    // Covers a save without the grant, where the answer may carry no permission.
    default:
      return enabled;
  }
}
