/*
 * Lets the user pick the look of the upload page from a row of cards. The choice is held by the
 * caller: a card reports its id through `onChange` and is marked when that id comes back as
 * `value`. Each card combines texts from one table with a small drawing by `Preview`, which has a
 * branch of its own for two templates and draws the rest in the plain style.
 */
import type { DropZone } from '@corvane/bridge/delivery/dropZones.ts';
import { mergeClassNames } from '../../../ui/index.ts';

type Template = DropZone['template'];

/**
 * A template added to the type does not compile without a card here. The order of the entries is
 * the order on screen.
 */
const dropZoneTemplateCards: Record<Template, { title: string; audience: string; description: string }> = {
  minimal: {
    title: 'Minimal',
    audience: 'Engineer / quick share',
    description: 'Compact, utility tone. The least visual noise.',
  },
  branded: {
    title: 'Branded',
    audience: 'Vendor / B2B',
    description: 'Hero header, info tiles, footer with trust note.',
  },
  friendly: {
    title: 'Friendly',
    audience: 'Customer / consumer',
    description: 'Soft gradient, generous spacing, warm copy.',
  },
};

interface Props {
  value: Template;
  onChange: (template: Template) => void;
}

/** How the page will look. */
export function TemplateCards({ value, onChange }: Props) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for forms
    <div role="group" aria-label="Upload page template" className="grid grid-cols-3 gap-2.5">
      {Object.entries(dropZoneTemplateCards).map(([id, { title, audience, description }]) => {
        // Shown by the outline, the word "Selected" and `aria-pressed`, so the choice does not
        // depend on colour alone.
        const isChosen = id === value;
        // The explicit button type matters because the cards stand in the form, where a plain
        // button would submit it. The casts of `id` hold because the table has no keys other than
        // templates.
        return (
          <button
            key={id}
            type="button"
            aria-pressed={isChosen}
            className={mergeClassNames(
              'flex flex-col gap-1 rounded-md border border-line p-2.5 text-left transition-colors hover:border-muted',
              isChosen && 'border-accent outline outline-accent -outline-offset-1',
            )}
            onClick={() => onChange(id as Template)}
          >
            <Preview template={id as Template} />
            <span className="mt-1 flex w-full items-center justify-between gap-2">
              <strong className="font-medium">{title}</strong>
              {isChosen && <span className="text-accent text-xs">Selected</span>}
            </span>
            <span className="text-xs">{audience}</span>
            <span className="text-muted text-xs">{description}</span>
          </button>
        );
      })}
    </div>
  );
}

/**
 * The dashed box that stands for the drop area; it takes whatever room the other parts leave.
 */
const area = 'flex-1 rounded-sm border border-muted border-dashed';

/** Its main parts, drawn small. */
function Preview({ template }: { template: Template }) {
  // The fixed height keeps the cards' texts level. The drawing is made of spans because it sits
  // inside a button, where block elements such as `div` are not valid.
  const frame = 'flex h-20 w-full flex-col gap-1 overflow-hidden rounded-sm border border-line bg-canvas';
  // The frame has no padding here, so that the header bar reaches its edges; the tiles and the
  // drop area bring their own spacing.
  if (template === 'branded')
    return (
      <span aria-hidden className={frame}>
        <span className="h-5 bg-accent" />
        <span className="flex gap-1 px-2">
          {['size', 'types', 'end'].map((tile) => (
            <span key={tile} className="h-3 flex-1 rounded-xs bg-line-strong" />
          ))}
        </span>
        <span className={mergeClassNames(area, 'mx-2 mb-2')} />
      </span>
    );
  // A gradient with a centred sheet two thirds as wide as the padded frame.
  if (template === 'friendly')
    return (
      <span aria-hidden className={mergeClassNames(frame, 'bg-linear-135 from-warning/25 to-accent/25 p-2')}>
        <span className="mx-auto flex w-2/3 flex-1 flex-col items-center gap-1 rounded-md bg-surface p-1.5">
          <span className="size-3 rounded-full bg-accent/50" />
          <span className={mergeClassNames(area, 'w-full')} />
        </span>
      </span>
    );
  // Serves `minimal` and any template without a branch above, so a new one would compile but be
  // drawn like this.
  return (
    <span aria-hidden className={mergeClassNames(frame, 'p-2')}>
      <span className={area} />
    </span>
  );
}
