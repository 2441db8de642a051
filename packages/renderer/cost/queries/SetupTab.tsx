/*
 * Edits the Athena settings of a profile, with suggestions and checks read from the service. Three
 * reads build on each other: the list of workgroups comes first, and only when it holds the
 * configured name are that workgroup's settings and data catalogs asked for. Each edit goes
 * straight to change, so there is no draft and no save step. The fields can be filled in even when
 * the list cannot be read.
 */
import { useRead } from '../../requests/index.ts';
import { Field, InlineNotice, SuggestingInput, TextField } from '../../ui/index.ts';
import { useAthenaConfig } from './useAthenaConfig.ts';

/** Where and as whom a profile's queries run. */
export function SetupTab() {
  const { region, workGroup, resultLocation, catalog, database, change } = useAthenaConfig();
  const groups = useRead({
    key: ['athenaWorkGroups', region],
    request: () => api.athenaListWorkGroups({ region }),
  });
  // Undefined means that the list is not there, either not yet or because it failed. This differs
  // from an empty list: the fault about an unknown workgroup shows only when there is a list to
  // check against.
  const names = groups.isSuccess ? groups.data.workGroups.map(({ name }) => name) : undefined;
  // The name is saved with each change of the field, so half-typed names pass through here. With
  // "primary" in the list, "prim" is not known, and the two reads below stay off until the name is
  // complete.
  const isKnown = names?.includes(workGroup) ?? false;
  const settings = useRead({
    key: ['athenaWorkGroup', region, workGroup],
    request: () => api.athenaGetWorkGroup({ region, name: workGroup }),
    enabled: isKnown,
  });
  const group = settings.isSuccess ? settings.data.workGroup : undefined;
  // The workgroup is in the key as well as the region, because the request depends on both.
  const catalogs = useRead({
    key: ['athenaCatalogs', region, workGroup],
    request: () => api.athenaListDataCatalogs({ region, workGroup }),
    enabled: isKnown,
  });
  const isEnforced = group?.enforceWorkGroupConfiguration ?? false;
  return (
    <div className="grid max-w-xl gap-4">
      <p className="text-muted">This counts for the queries of this profile, on this computer.</p>
      <Field
        label="Workgroup"
        fault={names && !isKnown ? `There is no such workgroup in ${region}.` : undefined}
        hint="Who asks together shares a workgroup, with its settings and limits."
      >
        {(attributes) => (
          <SuggestingInput
            {...attributes}
            value={workGroup}
            suggestions={names}
            onValueChange={(next) => change({ workGroup: next })}
          />
        )}
      </Field>
      <TextField
        label="Results are written to"
        placeholder={group?.resultLocation ?? 's3://bucket/folder/'}
        readOnly={isEnforced}
        value={isEnforced ? (group?.resultLocation ?? '') : resultLocation}
        fault={
          resultLocation && !isEnforced && !/^s3:\/\/[^/]/.test(resultLocation)
            ? 'Enter an address such as s3://bucket/folder/.'
            : undefined
        }
        hint={
          isEnforced
            ? 'This workgroup decides it for all its queries.'
            : group && !group.resultLocation
              ? 'This workgroup names no place, so Athena needs one from you.'
              : 'Leave it empty to use the place that the workgroup names.'
        }
        onChange={(next) => change({ resultLocation: next.trim() })}
      />
      <Field label="Data catalog">
        {(attributes) => (
          <SuggestingInput
            {...attributes}
            value={catalog}
            suggestions={catalogs.isSuccess ? catalogs.data.catalogs.map(({ name }) => name) : undefined}
            onValueChange={(next) => change({ catalog: next })}
          />
        )}
      </Field>
      <TextField
        label="Database"
        hint="Where tables are looked for that a query names without their database."
        value={database}
        onChange={(next) => change({ database: next })}
      />
      {groups.isError && (
        <InlineNotice variant="warning" title="The workgroups could not be listed">
          {groups.error.message}
        </InlineNotice>
      )}
    </div>
  );
}
