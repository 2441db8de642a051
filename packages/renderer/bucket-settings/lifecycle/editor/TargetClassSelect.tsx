import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '../../../ui/index.ts';
import { storageClassLabel } from '../../storageClassLabel.ts';

/** The storage classes that rules can move objects to. */
const lifecycleTargetClasses = [
  'STANDARD_IA',
  'ONEZONE_IA',
  'INTELLIGENT_TIERING',
  'GLACIER',
  'GLACIER_IR',
  'DEEP_ARCHIVE',
];

interface Props {
  name: string;
  value: string;
  onChange: (storageClass: string) => void;
}

/** Where a rule moves objects to. One that only some servers know can stay. */
export function TargetClassSelect({ name, value, onChange }: Props) {
  const classes = new Set([...lifecycleTargetClasses, value]);
  return (
    <Select value={value} onValueChange={onChange}>
      <SelectTrigger aria-label={name} className="w-44">
        <SelectValue />
      </SelectTrigger>
      <SelectContent>
        {[...classes].filter(Boolean).map((each) => (
          <SelectItem key={each} value={each}>
            {storageClassLabel(each)}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  );
}
