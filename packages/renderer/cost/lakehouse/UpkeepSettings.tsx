/*
 * Edits one kind of upkeep as a draft laid over the stored values, and sends only the fields that
 * differ. The description of the kind supplies the fields, the job whose last run is shown, and a
 * warning where the kind removes something. Saving goes through three steps in order: a question
 * if something would be removed earlier, the update, then a notice. When new stored values arrive,
 * the editor is mounted afresh and its draft is gone.
 */
import type { TableHealth } from '@corvane/bridge/cost/tables.ts';
import { useId, useState } from 'react';
import { useSettingChange } from '../../bucket-settings/index.ts';
import { useChange } from '../../requests/index.ts';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { askToConfirm, Button, InlineNotice, NumberField, StatusPill, Switch } from '../../ui/index.ts';
import { kindOfUpkeep, type UpkeepKind } from './upkeepKinds.ts';
import type { ChosenTable } from './useTableChoice.ts';

interface Props {
  kind: UpkeepKind;
  table: ChosenTable;
  health: TableHealth;
}

type Values = Record<string, number | boolean | undefined>;

/** One kind of upkeep: whether S3 does it, how, and how that went last. */
export function UpkeepSettings({ kind, table, health }: Props) {
  const { title, description, job } = kindOfUpkeep(kind);
  // Missing when this part of the upkeep could not be read; a notice then replaces the form, so
  // nobody edits values that are unknown.
  const stored = health[kind] as Values | undefined;
  return (
    <section aria-label={title} className="flex flex-col gap-3 rounded-md border border-line px-4 py-3">
      <div>
        <h3 className="font-medium">{title}</h3>
        <p className="text-pretty text-muted text-xs">{description}</p>
      </div>
      {stored ? (
        // What was saved is what the next change begins with.
        <Editor key={JSON.stringify(stored)} kind={kind} table={table} stored={stored} />
      ) : (
        <InlineNotice variant="warning" title="It could not be read">
          {health.fileRemovalProblem}
        </InlineNotice>
      )}
      <LastRun run={health.jobs[job]} />
    </section>
  );
}

function Editor({ kind, table, stored }: Omit<Props, 'health'> & { stored: Values }) {
  const id = useId();
  const { title, fields, removes } = kindOfUpkeep(kind);
  // Holds just the differences from stored. Whether it has any keys decides if Save and Cancel
  // appear, and Cancel only has to empty it.
  const [changed, setChanged] = useState<Values>({});
  const shown: Values = { ...stored, ...changed };
  const { bucketName, ...address } = table;
  const { region, tableBucketArn } = table;

  const update = useChange({
    async request(change: Values) {
      const confirm = true as const;
      // Removal of files is set for the whole table bucket, so this request has no namespace or
      // table name, and the review below names the bucket alone.
      if (kind === 'fileRemoval')
        return api.zavuTablesUpdateBucketMaintenance({ region, tableBucketArn, change, confirm });
      return api.zavuTablesUpdateMaintenance({
        ...address,
        kind: kind === 'compaction' ? 'icebergCompaction' : 'icebergSnapshotManagement',
        change,
        confirm,
      });
    },
    name: 'Upkeep change',
    review: () => ({
      operation: 's3-tables-maintenance',
      region,
      resource: kind === 'fileRemoval' ? bucketName : `${bucketName}: ${table.namespace}.${table.name}`,
    }),
    // Stops at the bucket, without namespace and table, because a change to file removal also
    // applies to the other tables in it.
    touches: () => [['tableHealth', region, tableBucketArn]],
  });
  const saving = useSettingChange(
    async () => {
      // Must come before the update, as files or snapshots that are removed do not come back by
      // undoing the setting. Kinds without a removes text skip the question.
      if (removes && removesMore(stored, shown)) {
        const question = { title: `${title} earlier?`, message: removes, confirmLabel: 'Remove earlier' };
        // Declining ends the run without a notice and leaves the draft in place for another try.
        if (!(await askToConfirm(question))) return undefined;
      }
      // Sends the differences, not the merged values: with 120 stored and 24 typed, the change is
      // just maxSnapshotAgeHours: 24.
      await update(changed);
      return { title: 'Upkeep changed', message: title };
    },
    {
      title: 'The upkeep was not changed',
      permission: 's3tables:PutTableMaintenanceConfiguration',
      tellsDeclined: false,
    },
  );
  const set = (name: string, value: number | boolean) => {
    // Takes the field out of the draft first, so going back to the stored value removes it
    // altogether. With 120 stored, typing 24 adds an entry, and typing 120 again leaves the draft
    // empty and hides the buttons.
    const { [name]: _, ...others } = changed;
    setChanged(value === stored[name] ? others : { ...others, [name]: value });
  };

  return (
    <form
      aria-label={title}
      className="grid gap-3"
      onSubmit={(event) => {
        event.preventDefault();
        void saving.run();
      }}
    >
      <div className="flex items-center gap-2">
        <Switch id={id} checked={shown.isOn === true} onCheckedChange={(isOn) => set('isOn', isOn)} />
        <label htmlFor={id}>{shown.isOn ? 'On' : 'Off'}</label>
      </div>
      {shown.isOn &&
        Object.entries(fields).map(([name, field]) => (
          <NumberField
            key={name}
            {...field}
            value={String(shown[name] ?? '')}
            onChange={(value) => set(name, Number(value))}
          />
        ))}
      {Object.keys(changed).length > 0 && (
        <div className="flex gap-2">
          <Button type="submit" size="sm" loading={saving.isPending}>
            Save
          </Button>
          <Button size="sm" variant="outline" disabled={saving.isPending} onClick={() => setChanged({})}>
            Cancel
          </Button>
        </div>
      )}
    </form>
  );
}

/** Whether something goes earlier than it did. */
function removesMore(before: Values, after: Values): boolean {
  // Upkeep that is switched off removes nothing, whatever its numbers say.
  if (!after.isOn) return false;
  // Switching on counts as earlier, and so does any number that gets smaller: 120 to 24 hours
  // asks, 24 to 120 does not. A number with no earlier value is compared with infinity, so it asks
  // too.
  return (
    !before.isOn ||
    Object.entries(after).some(
      ([name, value]) =>
        typeof value === 'number' && value < Number(before[name] ?? Number.POSITIVE_INFINITY),
    )
  );
}

const outcomes: Record<string, { text: string; tone: 'good' | 'bad' | 'neutral' }> = {
  Successful: { text: 'Last run succeeded', tone: 'good' },
  Failed: { text: 'Last run failed', tone: 'bad' },
  Not_Yet_Run: { text: 'Has not run yet', tone: 'neutral' },
};

function LastRun({ run }: { run: TableHealth['jobs'][string] | undefined }) {
  // The keys of outcomes must match the status text exactly. A job without a run, or with a status
  // not listed there, shows nothing.
  const outcome = run && outcomes[run.status];
  if (!outcome) return null;
  return (
    <div className="mt-auto grid justify-items-start gap-1 text-muted text-xs">
      <StatusPill tone={outcome.tone}>{outcome.text}</StatusPill>
      {run.lastRun && <span>{formatDateTime(run.lastRun)}</span>}
      {run.failure && <span className="wrap-anywhere select-text">{run.failure}</span>}
    </div>
  );
}
