import { type ReactNode, useId } from 'react';
import { Checkbox } from '../Checkbox.tsx';
import { FieldHint } from '../FieldHint.tsx';
import { Input } from '../Input.tsx';
import { Label } from '../Label.tsx';
import { SearchField } from '../SearchField.tsx';
import { Switch } from '../Switch.tsx';
import { Textarea } from '../Textarea.tsx';
import { Section } from './Section.tsx';
import { Selection } from './Selection.tsx';

/** What is typed in, checked or switched. */
export function Fields() {
  return (
    <Section title="Fields and selection">
      <div className="grid grid-cols-2 items-start gap-x-8 gap-y-5">
        <TextField label="Bucket name" value="analytics-archive" hint="Globally unique across AWS." />
        <TextField
          label="Invalid field"
          value="Invalid Bucket"
          hint="Use lowercase letters, numbers, periods, and hyphens."
          invalid
        />
        <Textarea aria-label="Description" defaultValue="Lifecycle rule description" />
        <SearchField label="Search objects" placeholder="Search objects" shortcut="⌘K" />
        <div className="col-span-full flex flex-wrap gap-x-6 gap-y-3">
          <Choice label="Checked">
            <Checkbox defaultChecked />
          </Choice>
          <Choice label="Mixed">
            <Checkbox defaultChecked="indeterminate" />
          </Choice>
          <Choice label="Disabled">
            <Checkbox disabled />
          </Choice>
          <Choice label="Enabled">
            <Switch defaultChecked />
          </Choice>
          <Choice label="Disabled">
            <Switch disabled />
          </Choice>
        </div>
        <Selection />
      </div>
    </Section>
  );
}

function TextField(props: { label: string; value: string; hint: string; invalid?: boolean }) {
  const id = useId();
  return (
    <div className="grid gap-1.5">
      <Label htmlFor={id}>{props.label}</Label>
      <Input
        id={id}
        defaultValue={props.value}
        aria-invalid={props.invalid}
        aria-describedby={`${id}-hint`}
      />
      <FieldHint id={`${id}-hint`} variant={props.invalid ? 'error' : 'description'}>
        {props.hint}
      </FieldHint>
    </div>
  );
}

function Choice({ label, children }: { label: string; children: ReactNode }) {
  return (
    <Label className="font-normal">
      {children}
      {label}
    </Label>
  );
}
