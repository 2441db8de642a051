/*
 * Offers the known Regions by name and reports the code of the one that is picked. The parent
 * holds the choice.
 */
import { regionNames } from '../../text/awsRegions.ts';
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '../../ui/index.ts';

interface Props {
  region: string;
  onChange: (region: string) => void;
}

/** Chooses the Region whose jobs are shown. */
export function RegionSelect({ region, onChange }: Props) {
  // A Region without a known name is put first in the list under its bare code. Without that entry
  // the current value would match no item, and the closed select would have nothing to show.
  const isListed = Object.hasOwn(regionNames, region);
  return (
    <Select value={region} onValueChange={onChange}>
      <SelectTrigger
        aria-label="Region of the batch jobs"
        title="A job is in the Region of its objects, a copy in that of its target"
        className="h-compact w-60 min-w-0 shrink text-xs"
      >
        <SelectValue />
      </SelectTrigger>
      <SelectContent>
        {Object.entries({ ...(!isListed && { [region]: region }), ...regionNames }).map(([code, name]) => (
          <SelectItem key={code} value={code}>
            {name}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  );
}
