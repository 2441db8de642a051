/*
 * Lets the user pick one category of S3 events, then single events within it, then key filters and
 * the way of delivery. The category and the events are two fields of the same form that have to
 * agree, so choosing a category replaces the events in the same change. All state is in the form,
 * and each control reports only the fields it touches.
 */
import { S3_EVENT_CATEGORIES, type S3EventCategoryId } from '@corvane/bridge/lambda/s3Events.ts';
import { RadioGroup, RadioGroupOption, TextField } from '../../ui/index.ts';
import { EventOptions } from '../events/EventOptions.tsx';
import type { FormProps } from '../form/formProps.ts';
import { TriggerDeliverySelector } from '../panels/TriggerDeliverySelector.tsx';

/** Which of a bucket's events start the function, for which keys, and how they reach it. */
export function TriggerEventsStep({ form, change }: FormProps) {
  const { eventCategory, eventTypes } = form;
  // Undefined when the form has no category or one that is not in the list. The heading with its
  // count still shows then, but there are no events to tick.
  const category = S3_EVENT_CATEGORIES.find(({ id }) => id === eventCategory);
  // Starts a new category with its first event alone. Events of the former category must not stay,
  // since the options below list only the new one's and the user could not untick them. Both
  // fields go in one change so that no render sees a mixture.
  const choose = (id: string) => {
    // The id comes from an option drawn from this same list, so it is always found. The next line
    // also needs each category to have at least one event.
    const { events } = S3_EVENT_CATEGORIES.find((each) => each.id === id)!;
    change({ eventCategory: id as S3EventCategoryId, eventTypes: [events[0]!.value] });
  };
  // The empty string stands for no choice, so that the radio group stays controlled from the first
  // render on.
  return (
    <div className="grid gap-5">
      <section className="grid gap-2">
        <h3 className="font-medium text-sm">Event Category</h3>
        <RadioGroup
          aria-label="Event Category"
          className="@2xl:grid-cols-3 grid-cols-2"
          value={eventCategory ?? ''}
          onValueChange={choose}
        >
          {S3_EVENT_CATEGORIES.map(({ id, label, description }) => (
            <RadioGroupOption key={id} card value={id} title={label} description={description} />
          ))}
        </RadioGroup>
      </section>
      <section className="grid gap-2">
        <h3 className="flex justify-between font-medium text-sm">
          Specific Events
          <span className="font-normal text-muted text-xs tabular-nums">{eventTypes.length} selected</span>
        </h3>
        <div className="grid @2xl:grid-cols-2 gap-2">
          {category && (
            <EventOptions
              events={category.events}
              chosen={eventTypes}
              // A function without an event would never run.
              onChange={(next) => next.length > 0 && change({ eventTypes: next })}
            />
          )}
        </div>
      </section>
      <section className="grid gap-3 rounded-md border border-line p-4">
        <h3 className="font-medium text-sm">
          Key Filters <span className="font-normal text-muted">(optional)</span>
        </h3>
        <div className="grid @2xl:grid-cols-2 items-start gap-4">
          <TextField
            label="Prefix"
            className="font-mono"
            placeholder="uploads/"
            value={form.prefix}
            onChange={(prefix) => change({ prefix })}
          />
          <TextField
            label="Suffix"
            className="font-mono"
            placeholder=".jpg"
            value={form.suffix}
            onChange={(suffix) => change({ suffix })}
          />
        </div>
        <p className="text-muted text-xs">Only trigger for objects matching these patterns</p>
      </section>
      <TriggerDeliverySelector form={form} change={change} />
    </div>
  );
}
