/*
 * Draws a split button: the main half pulls everything, the arrow opens a form for chosen paths.
 * Both end in onPull, which is called without an argument for everything and with a list for a
 * selection. The typed text is the only source of that list, which is worked out again on each
 * render.
 */
import { ChevronDown } from 'lucide-react';
import { useState } from 'react';
import {
  Button,
  Field,
  IconButton,
  Popover,
  PopoverContent,
  PopoverTrigger,
  Textarea,
} from '../../ui/index.ts';

interface Props {
  /** The profile's. */
  name: string;
  disabled: boolean;
  /**
   * Shows the main half as loading and locks the arrow, so no second pull is begun from the form.
   */
  isPending: boolean;
  /** Brings all that has changed when no paths are given. */
  onPull: (paths?: string[]) => void;
}

/** Brings what has changed in S3 to the folder: all of it, or what lies at some paths. */
export function PullButtons({ name, disabled, isPending, onPull }: Props) {
  const [isOpen, setOpen] = useState(false);
  // Kept outside the popover's content and not cleared on submit, so the paths are still there
  // when the form is opened again.
  const [text, setText] = useState('');
  // Commas and line breaks both separate. “docs/, src/config.json,” gives “docs/” and
  // “src/config.json”: spaces are trimmed and the empty piece after the last comma is dropped. An
  // empty list disables the submit button.
  const paths = text
    .split(/[\n,]/)
    .map((path) => path.trim())
    .filter(Boolean);
  const title = `Pull some paths of ${name}`;
  return (
    <div className="flex">
      <Button
        variant="outline"
        size="sm"
        className="rounded-r-none"
        aria-label={`Pull ${name} from S3`}
        disabled={disabled}
        loading={isPending}
        onClick={() => onPull()}
      >
        Pull
      </Button>
      <Popover open={isOpen} onOpenChange={setOpen}>
        <PopoverTrigger asChild>
          <IconButton
            compact
            variant="outline"
            className="-ml-px w-6 rounded-l-none"
            label={title}
            disabled={disabled || isPending}
          >
            <ChevronDown />
          </IconButton>
        </PopoverTrigger>
        <PopoverContent align="end" className="w-80" aria-label={title}>
          <form
            className="grid gap-3"
            onSubmit={(event) => {
              // Without this the browser would submit the form itself and load the page anew.
              event.preventDefault();
              setOpen(false);
              onPull(paths);
            }}
          >
            <Field label="Selective pull paths">
              {(attributes) => (
                <Textarea
                  {...attributes}
                  placeholder="docs/, src/config.json (comma-separated)"
                  value={text}
                  onChange={({ target }) => setText(target.value)}
                />
              )}
            </Field>
            <Button type="submit" size="sm" className="justify-self-end" disabled={paths.length === 0}>
              Pull these
            </Button>
          </form>
        </PopoverContent>
      </Popover>
    </div>
  );
}
