/*
 * Shows a bucket's Object Ownership setting and lets its ACL editor through only where ACLs can
 * count. The gate keys an inner section by bucket and connection; that section reads the setting,
 * decides whether the editor is rendered, and wraps the enabling request. `OwnershipState` turns
 * the reading into a waiting line, a failure or the current state with the control to enable ACLs.
 * After enabling, the setting is read again, and it is this new answer, not the request's success,
 * that opens the editor.
 */
import type { ObjectOwnership } from '@corvane/bridge/permissions/objectOwnership.ts';
import { type ReactNode, useState } from 'react';
import { messageOf } from '../../answers/messageOf.ts';
import { ReadFailure, RereadFailure, useSettingChange } from '../../bucket-settings/index.ts';
import { useConnectionKey, useProviderCapabilities } from '../../connections/index.ts';
import { InlineNotice, Section } from '../../ui/index.ts';
import { EnableAcls } from './EnableAcls.tsx';
import { useEnableBucketAcls, useObjectOwnership } from './useObjectOwnership.ts';

interface Props {
  bucketName: string;
  /** The editor of the bucket's ACL. */
  children: ReactNode;
}

/** Shows whether ACLs have an effect on a bucket, and its ACL's editor only then. */
export function ObjectOwnershipGate(props: Props) {
  const { region, connection } = useConnectionKey();
  // What was ticked for one bucket is not ticked for another.
  return <ObjectOwnershipSection key={JSON.stringify([props.bucketName, region, connection])} {...props} />;
}

/**
 * Being a `Record` over the bridge's type, this fails to compile when an ownership value has no
 * sentence.
 */
const states: Record<ObjectOwnership, string> = {
  BucketOwnerEnforced:
    'ACLs disabled — Bucket owner enforced. Enable ACLs to save custom grants for this bucket and its objects.',
  BucketOwnerPreferred: 'ACLs enabled — Bucket owner preferred.',
  ObjectWriter: 'ACLs enabled — Object writer.',
};

function ObjectOwnershipSection({ bucketName, children }: Props) {
  const { isCompatible } = useProviderCapabilities();
  const reading = useObjectOwnership(bucketName);
  const enable = useEnableBucketAcls();
  const [isEnabled, setIsEnabled] = useState(false);
  const enabling = useSettingChange(async () => {
    await enable({ bucketName, confirm: true });
    // With `cancelRefetch: false`, a read already under way is awaited instead of being cancelled
    // and started anew. The notice below thus appears once the reading has settled.
    await reading.refetch({ cancelRefetch: false });
    setIsEnabled(true);
    return undefined;
  });
  // Servers that have ACLs need not know this setting.
  const isUntold = isCompatible && reading.isLoadingError;
  // A failed reread keeps the old data but is no success, so the editor is hidden then, even if
  // ACLs were enabled at the last good reading.
  const areAclsEnabled = reading.isSuccess && reading.data.ownership !== 'BucketOwnerEnforced';
  return (
    <div className="grid grid-cols-1 gap-4">
      <Section title="Object Ownership">
        <div className="grid grid-cols-1 gap-2">
          {isUntold ? (
            <InlineNotice variant="warning" title="This server does not tell whether ACLs have an effect">
              {messageOf(reading.error, '')}
            </InlineNotice>
          ) : (
            <OwnershipState reading={reading} enabling={enabling} />
          )}
          {isEnabled && (
            <p role="status" className="text-muted">
              ACL enable request saved.{' '}
              {reading.isError
                ? 'Refresh ownership status before editing grants.'
                : 'Ownership status refreshed.'}
            </p>
          )}
        </div>
      </Section>
      {(isUntold || areAclsEnabled) && children}
    </div>
  );
}

interface StateProps {
  reading: ReturnType<typeof useObjectOwnership>;
  enabling: { run: () => unknown; isPending: boolean; problem: string };
}

function OwnershipState({ reading, enabling }: StateProps) {
  if (reading.isPending)
    return (
      <p role="status" className="text-muted">
        Checking whether ACLs are enabled…
      </p>
    );
  const what = 'Object Ownership setting';
  if (reading.isLoadingError)
    return <ReadFailure what={`the ${what}`} permission="s3:GetBucketOwnershipControls" reading={reading} />;
  // Data is certain to exist here: waiting and a failed first read have returned above. After a
  // failed reread it is the earlier answer, shown beneath the failure.
  const { ownership } = reading.data;
  return (
    <>
      <RereadFailure what={what} reading={reading} />
      <p className="text-muted">{states[ownership]}</p>
      {ownership === 'BucketOwnerEnforced' && <EnableAcls enabling={enabling} isHeld={reading.isFetching} />}
    </>
  );
}
