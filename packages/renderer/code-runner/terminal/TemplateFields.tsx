/*
 * Offers the command templates in a grouped list, and below it the fields of the chosen one. It
 * keeps no state: `template` and `parameters` come from `useTerminalCommand`, and a choice or an
 * edit goes back there, where the command is filled in anew. Choosing the custom command takes the
 * fields away but leaves the text that is already written.
 */
import { useId } from 'react';
import {
  Label,
  Select,
  SelectContent,
  SelectGroup,
  SelectItem,
  SelectLabel,
  SelectTrigger,
  SelectValue,
} from '../../ui/index.ts';
import { listCliTemplateOptions } from '../commands/cliCommandTemplates.ts';
import { ParameterField } from './ParameterField.tsx';
import { customCommand, type useTerminalCommand } from './useTerminalCommand.ts';

/**
 * The keys must equal the `category` of the options, and their order is the order of the groups.
 * An option whose category is not listed here would not be offered.
 */
const cliTemplateGroupTitles = {
  bucket: 'Bucket Operations',
  object: 'Object Operations',
  advanced: 'Advanced Operations',
};
/**
 * Worked out once, when the module loads, so a later change to the options would not show.
 */
const groups = Object.entries(cliTemplateGroupTitles).map(([category, title]) => ({
  title,
  options: listCliTemplateOptions().filter((option) => option.category === category),
}));

/**
 * Taken from what the hook returns, so `Terminal` can spread that result into the props and the
 * two cannot drift apart.
 */
type Props = Pick<
  ReturnType<typeof useTerminalCommand>,
  'template' | 'parameters' | 'chooseTemplate' | 'setParameter'
>;

/** Chooses a kind of command, and says what it is to be about. */
export function TemplateFields({ template, parameters, chooseTemplate, setParameter }: Props) {
  const id = useId();
  // Without a template both lists are empty. The fields show where at least one parameter is
  // required, the required ones first and the optional ones after them.
  const { requiredParams = [], optionalParams = [] } = template ?? {};
  return (
    <div className="-m-1 grid content-start gap-3 p-1 md:overflow-y-auto">
      <div className="grid gap-1.5">
        <Label htmlFor={id}>Operation Template</Label>
        <Select value={template?.operation ?? customCommand} onValueChange={chooseTemplate}>
          <SelectTrigger id={id}>
            <SelectValue />
          </SelectTrigger>
          <SelectContent>
            <SelectItem value={customCommand} className="font-semibold">
              Custom Command
            </SelectItem>
            {groups.map(({ title, options }) => (
              <SelectGroup key={title}>
                <SelectLabel>{title}</SelectLabel>
                {options.map(({ value, label }) => (
                  <SelectItem key={value} value={value}>
                    {label}
                  </SelectItem>
                ))}
              </SelectGroup>
            ))}
          </SelectContent>
        </Select>
        {template && <p className="text-muted text-xs">{template.description}</p>}
      </div>
      {requiredParams.length > 0 && (
        <fieldset className="grid gap-3 rounded-md border border-line bg-canvas p-3">
          <legend className="sr-only">Parameters</legend>
          <p aria-hidden className="font-medium text-2xs text-muted uppercase tracking-wide">
            Parameters
          </p>
          {[...requiredParams, ...optionalParams].map((name) => (
            <ParameterField
              key={name}
              name={name}
              isRequired={requiredParams.includes(name)}
              value={parameters[name] ?? ''}
              onChange={(value) => setParameter(name, value)}
            />
          ))}
        </fieldset>
      )}
    </div>
  );
}
