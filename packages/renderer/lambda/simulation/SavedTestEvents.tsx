/*
 * Keeps named payloads in localStorage for a function and lets the user load or delete them.
 * Saving and deleting both go through replace, which writes the whole list and then takes the
 * state from storage again. If writing fails, the list on the screen stays as it was and a toast
 * tells of it.
 */
import { X } from 'lucide-react';
import { useState } from 'react';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { Button, FieldHint, IconButton, Input, useToast } from '../../ui/index.ts';
import { loadTestEvents, type SavedTestEvent, saveTestEvents } from '../events/testEvents.ts';

interface Props {
  functionName: string;
  /**
   * The text as it stands in the editor. It need not be valid JSON to be saved, just not blank.
   */
  payload: string;
  onLoad: (payload: string) => void;
}

/** Events that the user tries the function with again and again. */
export function SavedTestEvents({ functionName, payload, onLoad }: Props) {
  const toasts = useToast();
  // Passed as a function so that storage is not read again on each render.
  const [events, setEvents] = useState(() => loadTestEvents(localStorage, functionName));
  const [name, setName] = useState('');
  const replace = (next: SavedTestEvent[]) => {
    if (saveTestEvents(localStorage, functionName, next)) {
      // Read back instead of using next, so that the screen shows what storage really holds.
      setEvents(loadTestEvents(localStorage, functionName));
      return true;
    }
    const message = 'This device has no room for it, or what it keeps is damaged.';
    toasts.push({ variant: 'error', title: 'The test event could not be saved', message });
    // Tells save to leave the typed name in its field for another try.
    return false;
  };
  const save = () => {
    // With two events kept, a blank name becomes "Event 3".
    const own = name.trim() || `Event ${events.length + 1}`;
    // A name stands for one event: saving under it again replaces the old payload and moves the
    // event to the front. The names are also the keys of the rows.
    const others = events.filter((event) => event.name !== own);
    if (replace([{ name: own, payload, savedAt: new Date().toISOString() }, ...others])) setName('');
  };
  // Deleting compares the objects themselves, which works because the rows are drawn from the same
  // list. A savedAt that is no date just leaves out the tooltip.
  return (
    <section aria-label="Saved test events" className="grid gap-2">
      <h4 className="font-medium text-sm">Saved test events</h4>
      <div className="flex gap-2">
        <Input
          aria-label="Name of the payload"
          placeholder="Name this payload"
          value={name}
          onChange={({ target }) => setName(target.value)}
        />
        <Button variant="outline" disabled={!payload.trim()} onClick={save}>
          Save
        </Button>
      </div>
      {events.length === 0 && (
        <FieldHint>Save payloads you test often; they're kept on this device per function.</FieldHint>
      )}
      <div className="flex flex-wrap gap-2 empty:hidden">
        {events.map((event) => (
          <span key={event.name} className="flex max-w-full items-center rounded-md border border-line">
            <Button
              variant="ghost"
              size="sm"
              className="min-w-0 truncate"
              title={Date.parse(event.savedAt) ? `Saved ${formatDateTime(event.savedAt)}` : undefined}
              onClick={() => onLoad(event.payload)}
            >
              {event.name}
            </Button>
            <IconButton
              compact
              label={`Delete ${event.name}`}
              onClick={() => replace(events.filter((other) => other !== event))}
            >
              <X />
            </IconButton>
          </span>
        ))}
      </div>
    </section>
  );
}
