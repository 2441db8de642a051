/*
 * Lists the account's Multi-Region Access Points and lets the user make, inspect, route and delete
 * them. The list component owns the reading and whether the form is open; the form and each card
 * hold their own change, and both name the list's key in `touches`. Making and deleting are only
 * begun by a request, so the state of a point comes from reading the list again and not from the
 * answer to the change.
 */
import type { MultiRegionAccessPoint } from '@corvane/bridge/bucket-settings/multiRegionAccessPoints.ts';
import { Globe } from 'lucide-react';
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
import { Badge, Button, CopyButton, Field, Textarea, TextField } from '../../../ui/index.ts';
import { useReadOnlyProfileGuard } from '../../../workbench/index.ts';
import { DeleteByName } from '../DeleteByName.tsx';
import { Routes } from './Routes.tsx';

/**
 * Shared by the reading and by both changes below. A change with another key would no longer refer
 * to this list.
 */
const pointsKey = ['multiRegionAccessPoints'];

/** Addresses that lead to the nearest of several buckets, and where their requests go. */
export function MultiRegionAccessPoints() {
  // Closing takes `NewPoint` out of the tree, so what was typed is dropped and the next opening
  // starts empty.
  const [isOpen, setOpen] = useState(false);
  const isReadOnly = useReadOnlyProfileGuard();
  // The interval depends on the last answer: with the statuses READY and CREATING it is 15
  // seconds, with READY alone it is `false` and polling stops. A missing status counts as
  // unfinished too. Before the first answer, and for an empty list, nothing is polled.
  const reading = useRead({
    key: pointsKey,
    request: () => api.listMultiRegionAccessPoints(),
    reason: 'They could not be listed',
    isGlobal: true,
    staleTime: 0,
    // AWS makes and deletes them for minutes.
    refetchInterval: ({ state }) =>
      state.data?.accessPoints.some(({ status }) => status !== 'READY') ? 15_000 : false,
  });
  return (
    <SettingReading
      reading={reading}
      what="Multi-Region Access Points"
      permission="s3:ListMultiRegionAccessPoints"
      loadingText="Loading Multi-Region Access Points"
    >
      {({ accessPoints }) => (
        <SettingList
          title="Multi-Region Access Points"
          count={accessPoints.length}
          icon={Globe}
          nothing="This account has none."
          actions={
            <AddButton isOpen={isOpen} disabled={isReadOnly} onClick={() => setOpen(!isOpen)}>
              New access point
            </AddButton>
          }
          form={isOpen && <NewPoint onClose={() => setOpen(false)} />}
        >
          <ul className="grid gap-2">
            {accessPoints.map((point) => (
              <PointCard key={point.name} point={point} isReadOnly={isReadOnly} />
            ))}
          </ul>
        </SettingList>
      )}
    </SettingReading>
  );
}

/**
 * Collects a name and a list of buckets, and sends them only when both pass the check. `onClose`
 * serves both Cancel and a successful request.
 */
function NewPoint({ onClose }: { onClose: () => void }) {
  const [name, setName] = useState('');
  const [text, setText] = useState('');
  // Worked out anew at each render from the raw text, so the check and the request use the same
  // list. The text "photos-europe, photos-america" and a line break at its end give two names:
  // commas and white space both separate, and `filter(Boolean)` drops the empty piece after the
  // last break. Empty text gives an empty list.
  const buckets = text.split(/[\s,]+/).filter(Boolean);
  const create = useChange({
    // Trims the name just as the check below does; otherwise a name could pass there and go out
    // with blanks around it.
    request: () => api.createMultiRegionAccessPoint({ name: name.trim(), buckets, confirm: true }),
    reason: 'AWS gave no reason',
    touches: () => [pointsKey],
  });
  // The form closes only after `create` has resolved. If it rejects, `onClose` is not reached and
  // the user keeps the name and the buckets to try again.
  const saving = useSettingChange(
    async () => {
      await create();
      onClose();
      return {
        title: 'AWS has begun',
        message: 'It takes some minutes, and up to a day, until it is ready.',
      };
    },
    { title: 'Nothing was made', permission: 's3:CreateMultiRegionAccessPoint' },
  );
  // The pattern wants a letter or digit at each end and 1 to 48 characters between them, which
  // makes 3 to 50: "a-b" passes, "ab" is too short and "ab-" ends wrongly. Of the buckets only the
  // number is checked here, as the form does not know their Regions.
  const { faults, submit } = useCheckedForm(
    {
      name: /^[a-z0-9][a-z0-9-]{1,48}[a-z0-9]$/.test(name.trim())
        ? undefined
        : '3 to 50 lower-case letters, digits and hyphens.',
      buckets: buckets.length > 1 ? undefined : 'Name two buckets or more, each in another Region.',
    },
    saving.run,
  );
  return (
    <SettingForm
      title="New Multi-Region Access Point"
      submitLabel="Make the access point"
      saving={saving}
      onSubmit={submit}
      onCancel={onClose}
    >
      <TextField label="Name" fault={faults.name} value={name} onChange={setName} />
      <Field
        label="Buckets"
        fault={faults.buckets}
        hint="A bucket on each line, each in another Region. They cannot be changed later."
      >
        {(attributes) => (
          <Textarea
            {...attributes}
            rows={3}
            placeholder={'photos-europe\nphotos-america'}
            value={text}
            onChange={({ target }) => setText(target.value)}
          />
        )}
      </Field>
    </SettingForm>
  );
}

/**
 * One access point with its actions. Routes are asked for by ARN and the copy button needs an
 * alias, so each button is left out while its value is missing. `Routes` is mounted only once it
 * is opened, which keeps a long list from reading the routes of each point.
 */
function PointCard({ point, isReadOnly }: { point: MultiRegionAccessPoint; isReadOnly: boolean }) {
  const { name, arn, alias, status, regions } = point;
  const [showsRoutes, setShowsRoutes] = useState(false);
  const remove = useChange({
    // The name goes out both as the target and as the confirmation. This function asks nothing
    // itself: the question to the user belongs to `DeleteByName`, which gets `removing`.
    request: () => api.deleteMultiRegionAccessPoint({ name, confirmation: name }),
    reason: 'AWS gave no reason',
    touches: () => [pointsKey],
  });
  // Success means that AWS took the request, not that the point is gone. The card stays until a
  // later reading of the list comes without it.
  const removing = useSettingChange(
    async () => {
      await remove();
      return { title: 'AWS has begun to delete it', message: name };
    },
    { title: 'It is still there', permission: 's3:DeleteMultiRegionAccessPoint' },
  );
  return (
    <SettingCard
      name={name}
      badges={
        status && <Badge variant={status === 'READY' ? 'success' : 'outline'}>{status.toLowerCase()}</Badge>
      }
      actions={
        <>
          {arn && (
            <Button
              variant="outline"
              size="sm"
              aria-expanded={showsRoutes}
              onClick={() => setShowsRoutes(!showsRoutes)}
            >
              Routes
            </Button>
          )}
          {alias && <CopyButton label={`Copy the alias of ${name}`} text={alias} />}
          <DeleteByName
            name={name}
            title="Delete the access point?"
            description="Whoever uses its address loses the way to its buckets. The buckets and their files stay."
            confirmLabel="Delete the access point"
            isReadOnly={isReadOnly}
            removing={removing}
          />
        </>
      }
    >
      <span className="text-muted">
        {regions.map(({ bucket, region }) => (region ? `${bucket} (${region})` : bucket)).join(', ')}
      </span>
      {showsRoutes && arn && <Routes mrapArn={arn} isReadOnly={isReadOnly} />}
    </SettingCard>
  );
}
