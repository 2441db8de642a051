/*
 * Collects the settings of a new upload request and sends them. All fields live in one `ZoneForm`
 * object that the controls change through `set`; on submit `zoneOfForm` turns it into the request,
 * or throws when the file count is not valid. The request then runs through the `actions` shared
 * with the rest of the dialog. Only after it has succeeded is the form emptied and the list shown,
 * so a refusal leaves the typed values in place.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { type ReactNode, useId, useState } from 'react';
import { useEffectiveRegion } from '../../../connections/index.ts';
import { useChange } from '../../../requests/index.ts';
import {
  Button,
  Checkbox,
  Field,
  FieldHint,
  InlineNotice,
  Label,
  ModeSwitch,
  Textarea,
  TextField,
  useToast,
} from '../../../ui/index.ts';
import type { Actions } from '../useActions.ts';
import { TemplateCards } from './TemplateCards.tsx';
import {
  dropZoneExpiryChoices,
  dropZoneFileTypePresets,
  emptyZoneForm,
  type ZoneForm,
  zoneOfForm,
} from './zoneForm.ts';

interface Props {
  bucketName: string;
  /** The folder that the browser shows. */
  initialPrefix: string;
  /**
   * Shared with the list and the banners: a running creation also keeps the dialog from closing.
   */
  actions: Actions;
  /** Shows the list: the zone was made, or is not wanted. */
  onLeave: () => void;
}

/**
 * The switch wants a label for each value, and here the preset's name serves as both.
 * `Object.fromEntries` forgets which keys there were, hence the cast.
 */
const fileTypes = Object.fromEntries(
  Object.keys(dropZoneFileTypePresets).map((name) => [name, name]),
) as Record<ZoneForm['fileTypes'], string>;
/**
 * The keys are boolean fields of `ZoneForm`, and each entry becomes one checkbox, in this order.
 */
const displayed = {
  showLimits: 'File-size limits',
  showTypes: 'Allowed file types',
  showExpiry: 'Expiry date',
} as const;

/** Describes a new upload request, and makes it. */
export function DropZoneCreateForm({ bucketName, initialPrefix, actions, onLeave }: Props) {
  // Used for input that is refused before any request; the outcome of the request itself is
  // reported through `actions.run`.
  const { push } = useToast();
  // Not typed by the user: the region goes into the request together with the bucket's name.
  const region = useEffectiveRegion();
  // The folder is taken as the first prefix once. If the prop changes later, what stands in the
  // field is kept.
  const [form, setForm] = useState(() => emptyZoneForm(initialPrefix));
  // Merges into the latest state, so two changes in a row do not undo each other. Megabytes are
  // parsed as they are typed: "250" gives 250, while an emptied field or "0" gives 100. The number
  // of files stays text, so that it can be empty for no limit.
  const set = (changes: Partial<ZoneForm>) => setForm((before) => ({ ...before, ...changes }));
  // A name of nothing but spaces becomes empty here. The submit button is then disabled, the form
  // does not carry `data-unsaved`, and the headline falls back to its sample text.
  const name = form.name.trim();
  // Wraps the call to the bridge, with the message for a failure and the query key of the zone
  // list, which a new zone makes out of date.
  const createZone = useChange({
    request: (zone: ReturnType<typeof zoneOfForm>) => api.dropZonesCreate(zone),
    reason: 'Failed to create drop zone',
    touches: () => [['dropZones', 'list']],
  });

  const create = async () => {
    // Declared outside the `try` so that the catch covers the conversion alone, not the request.
    let zone: ReturnType<typeof zoneOfForm>;
    try {
      // Throws on a bad file count. That is caught before `actions.run`, so no request is sent and
      // the form stays as it is.
      zone = zoneOfForm(form, { bucketName, region });
    } catch (error) {
      push({ variant: 'error', title: 'Invalid file count', message: (error as Error).message });
      return;
    }
    // The name `create` is what the submit button asks for with `isRunning` to show its spinner.
    await actions.run('create', 'Create failed', async () => {
      // Must come first: when it throws, the reset and the switch to the list below are skipped.
      // After a refused prefix the user therefore corrects that one field and submits again.
      await createZone(zone);
      // Needed because the form stays mounted behind the list; without it the next request would
      // start with the old values.
      setForm(emptyZoneForm(initialPrefix));
      onLeave();
      // `name` is the value from the render in which the form was submitted, so it is still there
      // after the reset.
      return { title: 'Drop zone created', message: `'${visibleName(name)}' is ready to share.` };
    });
  };

  return (
    <form
      className="grid gap-5"
      data-unsaved={name || undefined}
      onSubmit={(event) => {
        // Keeps the browser from submitting the form itself, which would load the page anew.
        event.preventDefault();
        // Holds the same rule as the disabled button for a submit that comes another way. The
        // promise is not awaited, as the outcome is shown by `actions.run`.
        if (name) void create();
      }}
    >
      <TextField
        label="Name"
        placeholder="e.g., Q4 Vendor Invoices"
        maxLength={100}
        value={form.name}
        onChange={(next) => set({ name: next })}
      />
      <div className="grid gap-1.5">
        <TextField
          label="Destination prefix"
          placeholder="incoming/"
          value={form.prefix}
          onChange={(prefix) => set({ prefix })}
        />
        <FieldHint>
          Files land at{' '}
          <code className="wrap-anywhere font-mono">
            {visibleName(`${bucketName}/${form.prefix}`)}&lt;random-token&gt;-&lt;filename&gt;
          </code>
          . The token prefix is added per upload so two recipients sending the same filename don't overwrite
          each other.
        </FieldHint>
      </div>
      <Choice label="Expires in" hint="Capped at 7 days. The link stops working after this.">
        <ModeSwitch
          label="Expires in"
          modes={dropZoneExpiryChoices}
          mode={form.expiresInSeconds}
          onChange={(seconds) => set({ expiresInSeconds: seconds })}
        />
      </Choice>
      <div className="grid grid-cols-2 items-start gap-4">
        <TextField
          label="Max file size (MB)"
          type="number"
          min={1}
          max={5120}
          hint="Max 5120 MB (5 GB) per file."
          value={String(form.megabytes)}
          onChange={(text) => set({ megabytes: Number.parseInt(text, 10) || 100 })}
        />
        <TextField
          label="Max number of files (optional)"
          type="number"
          min={1}
          placeholder="unlimited"
          hint="Page convenience only—not an account-wide quota. A recipient can reopen or copy the page. Use a dedicated prefix and inspect uploads when a hard submission count matters."
          value={form.maxFiles}
          onChange={(maxFiles) => set({ maxFiles })}
        />
      </div>
      <Choice
        label="Allowed file types"
        hint="A single MIME prefix is enforced by S3. Multi-pattern presets are validated by the page, while S3 still enforces destination, size, and expiry."
      >
        <ModeSwitch
          label="Allowed file types"
          modes={fileTypes}
          mode={form.fileTypes}
          onChange={(next) => set({ fileTypes: next })}
        />
        {form.fileTypes === 'Custom' && (
          <TextField
            label="Custom types"
            placeholder="image/png, application/pdf, text/"
            value={form.customTypes}
            onChange={(customTypes) => set({ customTypes })}
          />
        )}
      </Choice>
      <Field label="Note for recipient (optional)">
        {(attributes) => (
          <Textarea
            {...attributes}
            spellCheck
            rows={2}
            maxLength={500}
            placeholder="Please upload your signed PDFs here. Files are received by Acme Inc."
            value={form.note}
            onChange={({ target }) => set({ note: target.value })}
          />
        )}
      </Field>
      <div className="grid gap-1.5">
        <h3 className="font-medium">Upload page template</h3>
        <FieldHint>Pick the look your recipient sees when they open the link.</FieldHint>
        <TemplateCards value={form.template} onChange={(template) => set({ template })} />
      </div>
      <div className="grid gap-4 rounded-md border border-line p-3">
        <div className="grid gap-1.5">
          <TextField
            label="Headline shown to recipient (optional)"
            maxLength={100}
            placeholder={name || 'e.g., Send us your Q4 invoices'}
            value={form.displayName}
            onChange={(displayName) => set({ displayName })}
          />
          <FieldHint>
            Falls back to the zone name above (
            {name ? <code className="font-mono">{name}</code> : 'set one first'}) if blank.
          </FieldHint>
        </div>
        <Choice
          label="Show on upload page"
          hint={
            'If the link has already expired, the page still says so even when "Expiry date" is hidden — otherwise the recipient wouldn\'t know why their upload failed.'
          }
        >
          <div className="flex flex-wrap gap-x-5 gap-y-2">
            {(Object.keys(displayed) as (keyof typeof displayed)[]).map((option) => (
              <Label key={option} className="gap-2 font-normal">
                <Checkbox
                  checked={form[option]}
                  onCheckedChange={(checked) => set({ [option]: checked === true })}
                />
                {displayed[option]}
              </Label>
            ))}
          </div>
        </Choice>
      </div>
      <InlineNotice title="Heads up:">
        <ul className="list-disc pl-4">
          <li>The link is signed with your current credentials. Logging out invalidates the page.</li>
          <li>Hosted pages live at a public S3 URL — anyone with the link can view it.</li>
          <li>Block public access on the bucket may need to be relaxed for hosted pages.</li>
        </ul>
      </InlineNotice>
      <div className="flex justify-end gap-2">
        <Button variant="outline" onClick={onLeave}>
          Cancel
        </Button>
        <Button type="submit" disabled={!name} loading={actions.isRunning('create')} loadingText="Creating…">
          Create Drop Zone
        </Button>
      </div>
    </form>
  );
}

/** Some controls under a heading, with what there is to know of them. */
function Choice({ label, hint, children }: { label: string; hint: string; children: ReactNode }) {
  // Differs for each instance, so that every section on the form is labelled by its own heading.
  const id = useId();
  return (
    <section aria-labelledby={id} className="grid gap-1.5">
      <h3 id={id} className="font-medium">
        {label}
      </h3>
      {children}
      <FieldHint>{hint}</FieldHint>
    </section>
  );
}
