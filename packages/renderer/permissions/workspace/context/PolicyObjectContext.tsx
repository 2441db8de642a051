/*
 * Follows the object selected in the list and shows its names for copying, then what can be read
 * of it. The names come from the key alone and change at once with the selection, whereas
 * `ObjectFacts` waits for the selection to rest before it reads metadata and tags. Without a
 * selection a hint takes the place of both.
 */
import { useStore } from 'zustand';
import { TagBadges, useObjectMetadata, useObjectTagging } from '../../../bucket-settings/index.ts';
import { useRestingKey } from '../../../hooks/useRestingKey.ts';
import { formatObjectSize } from '../../../text/formatObjectSize.ts';
import { objectArn, objectUri } from '../../../text/s3Addresses.ts';
import { PropertyRow } from '../../../ui/index.ts';
import { inspectorStore } from '../../../window/index.ts';
import { CapabilityFact, ContextFact, ContextFacts } from './ContextFact.tsx';
import { ContextFieldRow } from './ContextFieldRow.tsx';
import { ContextNote } from './ContextNote.tsx';

/** What the object that is selected in the list is called in policies, and what is known of it. */
export function PolicyObjectContext({ bucketName }: { bucketName: string }) {
  const key = useStore(inspectorStore, ({ selectedObjectKey }) => selectedObjectKey);
  if (key === undefined)
    return (
      <ContextNote>
        Select an object in the list to see its ARN and metadata. Useful when writing a{' '}
        <code className="font-mono text-code">Resource</code> that targets a specific key or prefix.
      </ContextNote>
    );
  const object = { bucketName, key };
  const arn = objectArn(object);
  return (
    <>
      <ContextFieldRow label="Key" text={key} />
      <ContextFieldRow label="S3 URI" text={objectUri(object)} />
      <ContextFieldRow label="ARN" text={arn} />
      {key.endsWith('/') ? (
        <ContextFieldRow label="Objects" text={`${arn}*`} />
      ) : (
        <ObjectFacts bucketName={bucketName} selectedKey={key} />
      )}
    </>
  );
}

/** Nothing is asked of objects that the user only passes by. */
function ObjectFacts({ bucketName, selectedKey }: { bucketName: string; selectedKey: string }) {
  // This key may lag behind `selectedKey` while the user moves through the list, and the requests
  // below go by the lagging one.
  const object = { bucketName, key: useRestingKey(selectedKey) };
  const metadata = useObjectMetadata(object);
  // `data` can be used only after success, and a storage class may be absent even then; in both
  // cases the row is left out.
  const storageClass = metadata.isSuccess ? metadata.data.storageClass : undefined;
  // While the keys differ, the values belong to the object selected before. They are hidden but
  // keep their room, so the panel does not jump.
  return (
    <div className={object.key === selectedKey ? undefined : 'invisible'}>
      <ContextFacts>
        <ContextFact label="Size" what="the metadata" permission="s3:GetObject" reading={metadata}>
          {({ contentLength }) => formatObjectSize(contentLength)}
        </ContextFact>
        {storageClass && <PropertyRow multiline label="Storage" value={storageClass} />}
      </ContextFacts>
      <CapabilityFact
        label="Tags"
        what="the object's tags"
        permission="s3:GetObjectTagging"
        capability="tagging"
        place={object}
        useReading={useObjectTagging}
      >
        {(tags) => <TagBadges tags={tags} limit={6} />}
      </CapabilityFact>
    </div>
  );
}
