/*
 * Shows one inventory configuration as a card, with its facts above and its optional fields below.
 * Much of a configuration may be absent, so each fact has something to stand in for it: a dash for
 * the destination and the schedule, 'CSV' for the format and 'All' for the versions. Deleting is
 * left to the caller.
 */
import type { InventoryConfiguration } from '@corvane/bridge/bucket-settings/inventory.ts';
import { nameInArn } from '../../text/s3Addresses.ts';
import { Badge, ExactName } from '../../ui/index.ts';
import { ConfigurationCard } from '../configurations/ConfigurationCard.tsx';
import { Fact } from '../setting/Facts.tsx';

/**
 * Six fields thus give five badges and "+1 more", while exactly five give no such remark.
 */
const FIELDS_SHOWN = 5;

interface Props {
  configuration: InventoryConfiguration;
  /** Counted from 1. */
  position: number;
  /**
   * Passed on to the card, which the list uses to hold deletion back while another change is
   * running.
   */
  isHeld: boolean;
  onDelete: () => void;
}

/** An inventory: what S3 lists, how often, and where to. */
export function InventoryCard({ configuration, position, isHeld, onDelete }: Props) {
  // A configuration that does not say whether it is enabled is shown as disabled.
  const { id, isEnabled = false, filter, destination, schedule, includedObjectVersions } = configuration;
  const fields = configuration.optionalFields ?? [];
  return (
    <ConfigurationCard
      id={id || `Config ${position}`}
      isEnabled={isEnabled}
      filter={filter}
      deleteLabel={`Delete inventory configuration ${id}`}
      isHeld={isHeld}
      onDelete={onDelete}
      facts={
        <>
          <Fact name="Destination">{destination ? <ExactName name={placeOf(destination)} /> : '—'}</Fact>
          <Fact name="Format">{destination?.format || 'CSV'}</Fact>
          <Fact name="Schedule">{schedule?.frequency || '—'}</Fact>
          <Fact name="Versions">{includedObjectVersions || 'All'}</Fact>
        </>
      }
    >
      {fields.length > 0 && (
        <ul aria-label="Optional fields" className="flex flex-wrap items-center gap-1">
          {fields.slice(0, FIELDS_SHOWN).map((field) => (
            <li key={field}>
              <Badge variant="secondary">{field}</Badge>
            </li>
          ))}
          {fields.length > FIELDS_SHOWN && (
            <li className="text-muted text-xs">+{fields.length - FIELDS_SHOWN} more</li>
          )}
        </ul>
      )}
    </ConfigurationCard>
  );
}

/**
 * The bucket comes as an ARN: arn:aws-cn:s3:::lists with the prefix of-photos is shown as
 * lists/of-photos. Without a prefix there is no slash after the name.
 */
function placeOf({ bucket, prefix }: NonNullable<InventoryConfiguration['destination']>): string {
  const name = nameInArn(bucket);
  return prefix ? `${name}/${prefix}` : name;
}
