/*
 * Offers the scans of a bucket in a choice field, each labelled with its start and how it ended,
 * and hands the chosen id to the caller.
 */
import type { PiiScan } from '@corvane/bridge/security-scan/scans.ts';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { countOr, pluralizeCount } from '../../text/formatNumbers.ts';
import { ChoiceField } from '../../ui/index.ts';

interface Props {
  scans: readonly PiiScan[];
  shown: PiiScan;
  onChoose: (id: string) => void;
}

/** Chooses one of the scans that there were. */
export function ScanChoice({ scans, shown, onChoose }: Props) {
  // A single scan leaves nothing to choose.
  if (scans.length < 2) return null;
  // Keyed by id, so scans with the same label stay apart.
  const choices = Object.fromEntries(
    scans.map((scan) => [scan.id, `${formatDateTime(scan.startedAt)} · ${describeEnd(scan)}`]),
  );
  return <ChoiceField label="Scan of" choices={choices} value={shown.id} onChange={onChoose} />;
}

/** Only a scan that came to its end can have found nothing. */
function describeEnd({ status, totalFindings }: PiiScan): string {
  if (status === 'success') return countOr('nothing found', totalFindings, 'finding');
  const end = status === 'cancelled' ? 'stopped' : 'failed';
  // A cancelled scan with 3 findings reads "stopped, 3 findings"; with none, just "stopped".
  return totalFindings ? `${end}, ${pluralizeCount(totalFindings, 'finding')}` : end;
}
