/*
 * Lists the directory buckets of a Region and offers to make, test, browse and delete them.
 * DirectoryBuckets gathers all pages before it shows any, NewBucket puts the full name together
 * from name and zone, and BucketCard runs the actions on a single bucket. Making, testing and
 * deleting each wrap a request in a change that names the list as touched, and then in a setting
 * change that carries the texts for the user. A profile that is read-only can still test and
 * browse.
 */
import type { DirectoryBucket } from '@corvane/bridge/bucket-settings/directoryBuckets.ts';
import { Zap } from 'lucide-react';
import { useState } from 'react';
import {
  AddButton,
  SettingCard,
  SettingForm,
  SettingList,
  SettingReading,
  useCheckedForm,
  useSettingChange,
} from '../../../bucket-settings/index.ts';
import { useChange, useRead } from '../../../requests/index.ts';
import { Badge, Button, TextField } from '../../../ui/index.ts';
import { useReadOnlyProfileGuard } from '../../../workbench/index.ts';
import { DeleteByName } from '../DeleteByName.tsx';

/**
 * The beginning of the key of each listing, which adds its Region. Changes name it without one, so
 * they need not know which Region is on show.
 */
const bucketsKey = ['directoryBuckets'];

interface Props {
  region: string;
  /** Shows what is in one. */
  onBrowse: (bucketName: string) => void;
}

/** The directory buckets of a Region, to make, try out and delete. */
export function DirectoryBuckets({ region, onBrowse }: Props) {
  // The form is mounted only while this is true, so closing it throws away what was typed and the
  // next one starts empty.
  const [isOpen, setOpen] = useState(false);
  const isReadOnly = useReadOnlyProfileGuard();
  const reading = useRead({
    key: [...bucketsKey, region],
    // Returns one result for all pages, in the shape of a single answer, so the reading handles
    // success and failure as for any other request.
    request: () => listAll(region),
    reason: 'The buckets could not be listed',
    isGlobal: true,
    staleTime: 0,
  });
  return (
    <SettingReading
      reading={reading}
      what="directory buckets"
      permission="s3express:ListAllMyDirectoryBuckets"
      loadingText="Loading directory buckets"
    >
      {({ buckets }) => (
        <SettingList
          title="Directory buckets"
          count={buckets.length}
          icon={Zap}
          nothing={`There are none in ${region}.`}
          actions={
            <AddButton isOpen={isOpen} disabled={isReadOnly} onClick={() => setOpen(!isOpen)}>
              New directory bucket
            </AddButton>
          }
          form={isOpen && <NewBucket region={region} onClose={() => setOpen(false)} />}
        >
          <ul className="grid gap-2">
            {buckets.map((bucket) => (
              <BucketCard
                key={bucket.name}
                region={region}
                bucket={bucket}
                isReadOnly={isReadOnly}
                onBrowse={onBrowse}
              />
            ))}
          </ul>
        </SettingList>
      )}
    </SettingReading>
  );
}

/** A page has 100. */
async function listAll(region: string) {
  const buckets: DirectoryBucket[] = [];
  // Has no condition, as only the returns inside end it. The first request goes out without a
  // token, and each later one with that of the page before: 250 buckets take three requests.
  for (let continuationToken: string | undefined; ; ) {
    const page = await api.listDirectoryBuckets({ region, continuationToken });
    // A failure on a later page discards those already gathered and hands on that answer. A
    // partial list would look like a complete one.
    if (!page.success) return page;
    buckets.push(...page.buckets);
    continuationToken = page.continuationToken;
    // No token means that this was the last page. An empty Region ends here too, with an empty
    // list after one request.
    if (!continuationToken) return { success: true as const, buckets };
  }
}

function NewBucket({ region, onClose }: { region: string; onClose: () => void }) {
  const [name, setName] = useState('');
  const [zoneId, setZoneId] = useState('');
  // The name of a directory bucket has to end in its zone and “--x-s3”: “models” and “use1-az4”
  // give “models--use1-az4--x-s3”. The user types only the first part. Both are trimmed here as in
  // the checks below, so a stray space neither fails nor gets into the name.
  const fullName = `${name.trim()}--${zoneId.trim()}--x-s3`;
  const create = useChange({
    request: () =>
      api.createDirectoryBucket({ name: fullName, zoneId: zoneId.trim(), region, confirm: true }),
    reason: 'AWS gave no reason',
    touches: () => [bucketsKey],
  });
  const saving = useSettingChange(
    async () => {
      // The form closes only after the bucket was made. If the request rejects, the lines below
      // are skipped and the input stays for another try.
      await create();
      onClose();
      return { title: 'Bucket made', message: fullName };
    },
    { title: 'No bucket made', permission: 's3express:CreateBucket' },
  );
  // Undefined stands for a field without fault. The pattern wants a letter or digit first, so
  // “-models” and an empty name fail while “a” passes. The zone is only checked for being there;
  // whether it exists is for AWS to say.
  const { faults, submit } = useCheckedForm(
    {
      name: /^[a-z0-9][a-z0-9-]*$/.test(name.trim()) ? undefined : 'Lower-case letters, digits and hyphens.',
      zoneId: zoneId.trim() ? undefined : 'Name the zone.',
    },
    saving.run,
  );
  return (
    <SettingForm
      title="New directory bucket"
      submitLabel="Make the bucket"
      saving={saving}
      onSubmit={submit}
      onCancel={onClose}
    >
      <div className="grid grid-cols-2 items-start gap-4">
        <TextField label="Name" placeholder="models" fault={faults.name} value={name} onChange={setName} />
        <TextField
          label="Zone"
          placeholder="use1-az4"
          hint="The id of an Availability Zone that has S3 Express One Zone"
          fault={faults.zoneId}
          value={zoneId}
          onChange={setZoneId}
        />
      </div>
      {name && zoneId && <p className="text-muted">Its full name will be {fullName}</p>}
    </SettingForm>
  );
}

interface CardProps extends Props {
  bucket: DirectoryBucket;
  isReadOnly: boolean;
}

/**
 * The Region passed in is called listed here, to keep it apart from the bucket's own, which the
 * requests of this card prefer.
 */
function BucketCard({ region: listed, bucket, isReadOnly, onBrowse }: CardProps) {
  const { name = '', zoneId, bucketRegion, session } = bucket;
  // Falls back to the Region of the list if the bucket brings none, or an empty one.
  const region = bucketRegion || listed;
  // Testing touches the list as well, not only deleting: the badge and the error on the card come
  // from the session of the listed bucket, not from the answer to the probe.
  const touches = () => [bucketsKey];
  const probe = useChange({
    request: () => api.probeDirectoryBucketSession({ name, region }),
    reason: 'The bucket does not answer',
    touches,
  });
  const remove = useChange({
    // Sends the name a second time as the confirmation. DeleteByName has had the user type the
    // same name before this can run.
    request: () => api.deleteDirectoryBucket({ name, region, confirmation: name }),
    reason: 'AWS gave no reason',
    touches,
  });
  const testing = useSettingChange(
    async () => {
      await probe();
      return { title: 'The bucket answers', message: name };
    },
    { title: 'No session with the bucket', permission: 's3express:CreateSession' },
  );
  // DeleteByName awaits the run of this and disables its button while it is pending, which keeps a
  // second deletion from being started there.
  const removing = useSettingChange(
    async () => {
      await remove();
      return { title: 'Bucket deleted', message: name };
    },
    { title: 'The bucket is still there', permission: 's3express:DeleteBucket' },
  );
  return (
    <SettingCard
      name={name}
      badges={
        <>
          {zoneId && <Badge variant="outline">{zoneId}</Badge>}
          {session && (
            <Badge variant={session.state === 'ready' ? 'success' : 'warning'}>
              {session.state === 'ready' ? 'Answers' : 'Does not answer'}
            </Badge>
          )}
        </>
      }
      actions={
        <>
          <Button variant="outline" size="sm" loading={testing.isPending} onClick={testing.run}>
            Test
          </Button>
          <Button variant="outline" size="sm" onClick={() => onBrowse(name)}>
            Browse
          </Button>
          <DeleteByName
            name={name}
            title="Delete the directory bucket?"
            description="Only an empty one can be deleted. Its name is free for others then."
            confirmLabel="Delete the bucket"
            isReadOnly={isReadOnly}
            removing={removing}
          />
        </>
      }
    >
      {session?.error && <span className="text-warning">{session.error}</span>}
    </SettingCard>
  );
}
