/*
 * Lays out text fields, checkboxes and switches in a grid of two columns, and lets `Selection`
 * fill the rest of it. Two local helpers do the repeated wiring of labels to controls. The samples
 * get start values only, so they can be edited, but nothing here reads what is entered.
 */
import type { ReactNode } from 'react';
import { Checkbox } from '../Checkbox.tsx';
import { Field } from '../Field.tsx';
import { Input } from '../Input.tsx';
import { Label } from '../Label.tsx';
import { SearchField } from '../SearchField.tsx';
import { Switch } from '../Switch.tsx';
import { Textarea } from '../Textarea.tsx';
import { Section } from './Section.tsx';
import { Selection } from './Selection.tsx';

/** What is typed in, checked or switched. */
export function Fields() {
  // The row of checkboxes and switches spans both columns, so what `Selection` returns begins on a
  // new line of the grid.
  return (
    <Section title="Fields and selection">
      <div className="grid grid-cols-2 items-start gap-x-8 gap-y-5">
        <TextField label="Bucket name" value="analytics-archive" hint="Globally unique across AWS." />
        <TextField
          label="Invalid field"
          value="Invalid Bucket"
          fault="Use lowercase letters, numbers, periods, and hyphens."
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

/**
 * `Field` hands its attributes to the function, which must spread them onto the input.
 * `defaultValue` comes after them and leaves the text editable.
 */
function TextField({ value, ...rest }: { label: string; value: string; hint?: string; fault?: string }) {
  return <Field {...rest}>{(attributes) => <Input {...attributes} defaultValue={value} />}</Field>;
}

/**
 * The control sits inside its label, so no id has to tie the two together.
 */
function Choice({ label, children }: { label: string; children: ReactNode }) {
  return (
    <Label className="font-normal">
      {children}
      {label}
    </Label>
  );
}
