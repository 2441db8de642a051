/*
 * Lets the user choose S3 event types from a menu and take them away again, either there or at the
 * badges below. The chosen events live with the parent: each change calls onChange with a new
 * list, and the field shows what comes back. An event newly ticked goes to the end, so the badges
 * stand in the order of choosing rather than that of the menu.
 */
import { ChevronDown, X } from 'lucide-react';
import { useRef } from 'react';
import {
  Badge,
  Button,
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuTrigger,
  Field,
} from '../../ui/index.ts';
import { notificationEventTypes } from './notificationEventTypes.ts';

interface Props {
  /** In the order in which they were chosen. */
  events: readonly string[];
  /**
   * Undefined when there is nothing to complain of.
   */
  fault: string | undefined;
  /**
   * Gets the whole new list, not the one event that changed.
   */
  onChange: (events: readonly string[]) => void;
}

/** What S3 is to tell of: a menu that stays open while several are chosen, and under it those that were. */
export function EventsField({ events, fault, onChange }: Props) {
  // Kept to have somewhere to put the focus once a badge is gone.
  const trigger = useRef<HTMLButtonElement>(null);
  // Shared by menu and badges. It builds a new array, as the given one is readonly and belongs to
  // the parent.
  const remove = (event: string) => onChange(events.filter((each) => each !== event));
  return (
    <Field label="Events" fault={fault}>
      {(attributes) => (
        <>
          <DropdownMenu>
            <DropdownMenuTrigger asChild>
              <Button
                ref={trigger}
                variant="outline"
                className="justify-between px-2.5 font-normal text-muted aria-invalid:not-focus-visible:outline-0 aria-invalid:border-danger"
                {...attributes}
              >
                Add event...
                <ChevronDown aria-hidden className="opacity-50" />
              </Button>
            </DropdownMenuTrigger>
            <DropdownMenuContent
              align="start"
              className="max-h-[min(20rem,var(--radix-dropdown-menu-content-available-height))]"
            >
              {notificationEventTypes.map((event) => (
                <DropdownMenuCheckboxItem
                  key={event}
                  // Typing "objectr" leads to the first that begins so.
                  textValue={event.replace('s3:', '')}
                  checked={events.includes(event)}
                  onCheckedChange={(isChosen) => (isChosen ? onChange([...events, event]) : remove(event))}
                >
                  {event}
                </DropdownMenuCheckboxItem>
              ))}
            </DropdownMenuContent>
          </DropdownMenu>
          {events.length > 0 && (
            <ul aria-label="Chosen events" className="flex flex-wrap gap-1.5">
              {events.map((event) => (
                <li key={event}>
                  <Badge variant="secondary" className="h-6 pr-0">
                    {event}
                    <button
                      type="button"
                      aria-label={`Remove ${event}`}
                      className="grid size-6 place-items-center rounded-sm text-muted hover:text-ink"
                      onClick={() => {
                        remove(event);
                        // The pressed button vanishes with its badge, and the focus would be lost
                        // with it. The menu's button is there even when the last event was
                        // removed, so keyboard users can go on from it.
                        trigger.current?.focus();
                      }}
                    >
                      <X aria-hidden />
                    </button>
                  </Badge>
                </li>
              ))}
            </ul>
          )}
        </>
      )}
    </Field>
  );
}
