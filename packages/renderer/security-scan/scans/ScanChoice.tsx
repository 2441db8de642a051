import type { PiiScan } from '@corvane/bridge/security-scan/scans.ts';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { countOr } from '../../text/formatNumbers.ts';
import { ChoiceField } from '../../ui/index.ts';

interface Props {
  scans: readonly PiiScan[];
  shown: PiiScan;
  onChoose: (id: string) => void;
}

/** Chooses one of the scans that there were. */
export function ScanChoice({ scans, shown, onChoose }: Props) {
  if (scans.length < 2) return null;
  const choices = Object.fromEntries(
    scans.map(({ id, startedAt, totalFindings }) => [
      id,
      `${formatDateTime(startedAt)} · ${countOr('nothing found', totalFindings, 'finding')}`,
    ]),
  );
  return <ChoiceField label="Scan of" choices={choices} value={shown.id} onChange={onChoose} />;
}
