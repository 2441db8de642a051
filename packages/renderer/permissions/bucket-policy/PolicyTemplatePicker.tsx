import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '../../ui/index.ts';
import {
  type BucketPolicyTemplate,
  bucketPolicyTemplates,
} from '../policy-templates/bucketPolicyTemplates.ts';

interface Props {
  /** Says what choosing one does, as in "Insert template…". */
  label: string;
  onChoose: (template: BucketPolicyTemplate) => void;
}

/** Offers policies for common purposes. Each choice counts once, so the same one can be chosen again. */
export function PolicyTemplatePicker({ label, onChoose }: Props) {
  return (
    <Select value="" onValueChange={(id) => onChoose(bucketPolicyTemplates.find((each) => each.id === id)!)}>
      <SelectTrigger aria-label={label} className="h-compact w-44 min-w-0 shrink text-xs">
        <SelectValue placeholder={label} />
      </SelectTrigger>
      <SelectContent>
        {bucketPolicyTemplates.map(({ id, name }) => (
          <SelectItem key={id} value={id}>
            {name}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  );
}
