/*
 * Creates a shared CloudFront resource in two steps. Choosing a type fills the editor with its
 * template, the first press of the button only arms it, and the second sends the text. Each edit
 * disarms it again. `useChange` then asks for a review before the request goes out, and the
 * outcome comes as a toast.
 */
import type { SpecialistResourceType } from '@corvane/bridge/delivery/specialistResources.ts';
import { parseWholeJson } from '@corvane/bridge/wholeJson.ts';
import { useState } from 'react';
import { messageOf } from '../../../answers/messageOf.ts';
import { JsonTextField, jsonFault, prettyJson } from '../../../json-text/index.ts';
import { ReviewDeclined, useChange, useSingleFlight } from '../../../requests/index.ts';
import { Button, ChoiceField, useToast } from '../../../ui/index.ts';
import { cloudFrontResourceTemplates as templates } from './resourceTemplates.ts';

/**
 * The types on offer are those that have a template, in the order in which the templates are
 * written. The cast is needed because `Object.keys` returns plain strings.
 */
const types = Object.keys(templates) as SpecialistResourceType[];
const choices = Object.fromEntries(types.map((type) => [type, type])) as Record<
  SpecialistResourceType,
  string
>;
/**
 * The template is made into JSON text first, as the editor and `prettyJson` work on text.
 */
const templateOf = (type: SpecialistResourceType) => prettyJson(JSON.stringify(templates[type].config));

/** Makes a resource that distributions can share, from a template. */
export function CreateResource() {
  const { push } = useToast();
  const [type, setType] = useState<SpecialistResourceType>('response-headers-policy');
  const [text, setText] = useState(() => templateOf(type));
  // True between the first press and the second. It decides both the button's words and what a
  // press does.
  const [isReviewing, setReviewing] = useState(false);
  // Worked out from the text at each render. While there is a fault the button is disabled, so the
  // request does not get to parse such text.
  const fault = jsonFault(text);
  // Goes back to the first step, so that what is confirmed is the text that was reviewed and not a
  // later one.
  const edit = (next: string) => {
    setText(next);
    setReviewing(false);
  };
  const create = useChange({
    request: () =>
      api.createCloudFrontSpecialistResource({ type, config: parseWholeJson(text), confirm: true }),
    reason: 'Unknown error',
    touches: () => [['cloudFront', 'specialistResources']],
    name: 'Resource creation',
    // Built from the type chosen at present, so the resource and the permission shown match what
    // is sent.
    review: () => ({
      operation: 'cloudfront-function-change',
      region: 'global',
      resource: `cloudfront://${type}`,
      permissions: [templates[type].permission],
      details: [
        'Creates a reusable CloudFront specialist resource. It is not attached until the distribution update is confirmed.',
      ],
    }),
  });
  // While this runs, the type and the text are locked, and the form keeps showing what was sent.
  const { run, isPending } = useSingleFlight(async () => {
    try {
      await create();
      push({
        variant: 'success',
        title: 'CloudFront resource created',
        message: 'Inventory refreshed. Attach it to a behavior when ready.',
      });
    } catch (error) {
      // Leaves before the reset below, so after a refusal the button still says "Confirm" and one
      // press asks again.
      if (error instanceof ReviewDeclined) return;
      const message = messageOf(error, 'Unknown error');
      push({ variant: 'error', title: 'Resource creation failed', message });
    }
    // Reached after success and after failure. Either way, another attempt starts with the review.
    setReviewing(false);
  });
  return (
    <section aria-labelledby="create-resource" className="flex min-w-0 flex-col gap-3">
      <h4 id="create-resource" className="font-medium">
        Create reusable resource
      </h4>
      <ChoiceField
        label="Type"
        name="CloudFront specialist resource type"
        choices={choices}
        value={type}
        disabled={isPending}
        onChange={(next) => {
          setType(next);
          // Uses `next`, because `type` still holds the old choice until the next render. The
          // template replaces the text, and with it any edits made for the type before.
          edit(templateOf(next));
        }}
      />
      <JsonTextField
        label="CloudFront specialist resource JSON"
        what="resource"
        placeholder="{}"
        text={text}
        onChange={isPending ? undefined : edit}
        fault={fault}
      />
      <Button
        size="sm"
        className="self-start"
        disabled={!!fault}
        loading={isPending}
        onClick={() => (isReviewing ? run() : setReviewing(true))}
      >
        {isReviewing ? 'Confirm resource creation' : 'Review resource'}
      </Button>
    </section>
  );
}
