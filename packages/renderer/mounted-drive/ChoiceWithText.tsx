/*
 * Draws a checkbox with a label and a text below it. One generated id ties them together: the
 * label toggles the box, and the text is announced as its description.
 */
import { useId } from 'react';
import { Checkbox } from '../ui/index.ts';

interface Props {
  label: string;
  isChosen: boolean;
  /**
   * Gets a plain boolean; a box that is neither on nor off counts as false.
   */
  onChange: (isChosen: boolean) => void;
  children: string | string[];
}

/** A choice with what there is to know about it. */
export function ChoiceWithText({ label, isChosen, onChange, children }: Props) {
  const id = useId();
  return (
    <div className="flex items-start gap-2">
      <Checkbox
        id={id}
        className="mt-0.5"
        aria-describedby={`${id}text`}
        checked={isChosen}
        onCheckedChange={(checked) => onChange(checked === true)}
      />
      <div>
        <label htmlFor={id} className="font-medium">
          {label}
        </label>
        <p id={`${id}text`} className="text-muted text-xs">
          {children}
        </p>
      </div>
    </div>
  );
}
