/*
 * Lists a bucket's request metrics configurations, with a form to add one and a button on each
 * card to delete it. The parent passes in both the reading and the list taken from it.
 * `useConfigurationChanges` runs the adding and removing, while this component supplies the
 * requests, the draft and the wording. The draft lives here and not in the form, because the
 * request builds its filter from it.
 */
import type { MetricsConfiguration } from '@corvane/bridge/cost/bucketMetrics.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { ChartLine } from 'lucide-react';
import type { ComponentProps } from 'react';
import { askToConfirm, ChoiceField, ExactName, TextField } from '../../ui/index.ts';
import { ConfigurationForm } from '../configurations/ConfigurationForm.tsx';
import { useConfigurationChanges } from '../configurations/useConfigurationChanges.ts';
import { CardButton } from '../setting/CardButton.tsx';
import { ChangeableList } from '../setting/ChangeableList.tsx';
import { Fact, Facts } from '../setting/Facts.tsx';
import { SettingCard } from '../setting/SettingCard.tsx';
import { useDraft } from '../setting/useDraft.ts';
import { emptyMetricsDraft, findMetricsFaults, type MetricsDraft, toMetricsFilter } from './metricsDraft.ts';
import {
  useDeleteMetricsConfiguration,
  type useMetricsConfigurations,
  usePutMetricsConfiguration,
} from './useBucketMetrics.ts';

interface Props {
  bucketName: string;
  /**
   * The whole reading, not just its data: the changes work with it, while the cards are drawn from
   * `configurations`.
   */
  reading: ReturnType<typeof useMetricsConfigurations>;
  configurations: readonly MetricsConfiguration[];
}

/** Which requests to a bucket CloudWatch counts, with a form for more. */
export function MetricsConfigurations({ bucketName, reading, configurations }: Props) {
  const put = usePutMetricsConfiguration();
  const remove = useDeleteMetricsConfiguration();
  // The fields pass only what changed, such as a new prefix, to `changeDraft`.
  const [draft, changeDraft] = useDraft(emptyMetricsDraft);
  const changes = useConfigurationChanges({
    reading,
    name: 'Request metrics configuration',
    // The form's text becomes a filter only here, when the configuration is sent. The id comes
    // from the caller.
    put: (id) => put({ bucketName, id, filter: toMetricsFilter(draft) }),
    remove: (id) => remove({ bucketName, id }),
    // Clears the fields but keeps the kind of filter. After adding one by object tag, the next
    // form starts with “Object tag” again, which helps when adding several of a kind.
    onAdded: () => changeDraft({ ...emptyMetricsDraft, filterType: draft.filterType }),
    // Uses `visibleName` for the message, while the request above gets the id unchanged. Sending
    // the visible form could name another configuration.
    describeRemoval: (id) => `Metrics config '${visibleName(id)}' deleted`,
  });
  return (
    <ChangeableList
      title="Request Metrics Configurations"
      addLabel="Add"
      icon={ChartLine}
      nothing="No request metrics configurations."
      items={configurations}
      changes={changes}
      form={<MetricsForm draft={draft} onChange={changeDraft} {...changes.form} />}
    >
      {({ id, filter }) => (
        <SettingCard
          key={id}
          name={<ExactName name={id} />}
          actions={
            <CardButton
              label={`Delete metrics configuration ${visibleName(id)}`}
              disabled={changes.isChanging}
              onClick={async () => (await askToDelete(id)) && changes.remove(id)}
            />
          }
        >
          <FilterText filter={filter} />
        </SettingCard>
      )}
    </ChangeableList>
  );
}

/**
 * Resolves to whether the user agreed. The card's button calls `remove` only after a true answer.
 */
function askToDelete(id: string): Promise<boolean> {
  return askToConfirm({
    title: 'Delete request metrics configuration?',
    message: `CloudWatch stops publishing request metrics for “${visibleName(id)}”. Metrics already published are kept, but the configuration isn't restored automatically.`,
    confirmLabel: 'Delete configuration',
  });
}

function FilterText({ filter }: Pick<MetricsConfiguration, 'filter'>) {
  // A configuration without a filter is treated like one with an empty filter.
  const { prefix, tag, accessPointArn, and } = filter ?? {};
  // Tests for truth and not for presence, so a filter with an empty prefix also reads as “All
  // objects”, which is what an empty prefix matches.
  if (!prefix && !tag && !accessPointArn && !and)
    return <p className="text-muted">All objects (no filter)</p>;
  // A combined filter is shown as its JSON, so every condition in it is visible without a row for
  // each kind. A filter of prefix “api/” alone gives the single row “Prefix”.
  return (
    <Facts>
      {prefix && (
        <Fact name="Prefix">
          <ExactName name={prefix} />
        </Fact>
      )}
      {tag && (
        <Fact name="Tag">
          <ExactName name={`${tag.key} = ${tag.value}`} />
        </Fact>
      )}
      {and && (
        <Fact name="Combined filter">
          <ExactName name={JSON.stringify(and)} />
        </Fact>
      )}
      {accessPointArn && (
        <Fact name="Access Point">
          <ExactName name={accessPointArn} />
        </Fact>
      )}
    </Facts>
  );
}

/**
 * Picks what the parent has to supply from the props of `ConfigurationForm`, fixed to this draft
 * type. The title, labels and checks are left out, as `MetricsForm` sets them itself.
 */
type FormProps = Pick<
  ComponentProps<typeof ConfigurationForm<MetricsDraft>>,
  'draft' | 'onChange' | 'saving' | 'isHeld' | 'onSubmit' | 'onCancel'
>;

/**
 * Shows only the fields of the chosen filter type. The access point ARN and the tag key can show a
 * fault; the prefix and the tag value have none to show. Choosing another type sends just
 * `filterType` and doesn't touch the text typed for the previous one.
 */
function MetricsForm(props: FormProps) {
  const { draft, onChange } = props;
  return (
    <ConfigurationForm
      {...props}
      title="New Request Metrics Configuration"
      submitLabel="Add"
      idPlaceholder="my-request-metrics"
      findFaults={findMetricsFaults}
    >
      {(faults) => (
        <div className="grid grid-cols-2 items-start gap-4">
          <ChoiceField
            label="Filter type"
            choices={{ prefix: 'Prefix', tag: 'Object tag', accessPoint: 'Access point' }}
            value={draft.filterType}
            onChange={(filterType) => onChange({ filterType })}
          />
          {draft.filterType === 'prefix' && (
            <TextField
              label="Prefix Filter (optional)"
              placeholder="api/"
              value={draft.prefix}
              onChange={(prefix) => onChange({ prefix })}
            />
          )}
          {draft.filterType === 'accessPoint' && (
            <TextField
              label="Access point ARN *"
              fault={faults.accessPointArn}
              placeholder="arn:aws:s3:us-east-1:111122223333:accesspoint/my-access-point"
              value={draft.accessPointArn}
              onChange={(accessPointArn) => onChange({ accessPointArn })}
            />
          )}
          {draft.filterType === 'tag' && (
            <div className="grid grid-cols-2 gap-2">
              <TextField
                label="Tag key *"
                fault={faults.tagKey}
                value={draft.tagKey}
                onChange={(tagKey) => onChange({ tagKey })}
              />
              <TextField
                label="Tag value"
                value={draft.tagValue}
                onChange={(tagValue) => onChange({ tagValue })}
              />
            </div>
          )}
        </div>
      )}
    </ConfigurationForm>
  );
}
