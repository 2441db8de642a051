import { regionNames } from '../text/awsRegions.ts';
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '../ui/index.ts';

interface Props {
  /** Its accessible name, as in "Region of the batch jobs". */
  label: string;
  /** Its tooltip: what is in which Region. */
  title: string;
  region: string;
  onChange: (region: string) => void;
}

/** Chooses the Region that a screen shows, where that is not the one of the selected bucket. */
export function RegionSelect({ label, title, region, onChange }: Props) {
  const isListed = Object.hasOwn(regionNames, region);
  return (
    <Select value={region} onValueChange={onChange}>
      <SelectTrigger aria-label={label} title={title} className="h-compact w-60 min-w-0 shrink text-xs">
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
