import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '../../ui/index.ts';

interface Props<Template> {
  /** Says what choosing one does, as in "Insert template…". */
  label: string;
  templates: readonly Template[];
  /** Which of its edges the list keeps to. */
  align?: 'start' | 'end';
  onChoose: (template: Template) => void;
}

/** Offers policies for common purposes. Each choice counts once, so the same one can be chosen again. */
export function PolicyTemplatePicker<Template extends { id: string; name: string }>({
  label,
  templates,
  align = 'start',
  onChoose,
}: Props<Template>) {
  return (
    <Select value="" onValueChange={(id) => onChoose(templates.find((each) => each.id === id)!)}>
      <SelectTrigger aria-label={label} className="h-compact w-44 min-w-0 shrink text-xs">
        <SelectValue placeholder={label} />
      </SelectTrigger>
      <SelectContent align={align}>
        {templates.map(({ id, name }) => (
          <SelectItem key={id} value={id}>
            {name}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  );
}
