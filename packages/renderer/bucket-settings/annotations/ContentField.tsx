/*
 * Draws the editor for an annotation's text, with a choice between text and JSON and hints below
 * it. It keeps no state: text, format and the result of the check come from the caller, and each
 * edit goes back through onChange to return as new props. The check decides whether formatting is
 * possible and which fault is told.
 */
import { ANNOTATION_MAX_BYTES } from '@corvane/bridge/bucket-settings/annotations.ts';
import { Braces } from 'lucide-react';
import { Suspense, useId } from 'react';
import { formatCount } from '../../text/formatNumbers.ts';
import { Button, FieldHint, LazyCodeEditor, Skeleton } from '../../ui/index.ts';
import { type checkPayload, isLargeAnnotation } from './annotationDraft.ts';
import { type AnnotationFormat, formatAnnotationContent } from './annotationFormat.ts';

interface Props {
  text: string;
  format: AnnotationFormat;
  /**
   * Carries only what changed, either the text or the format, so the caller has to keep the other
   * as it was.
   */
  onChange: (change: { text: string } | { format: AnnotationFormat }) => void;
  /**
   * Has to belong to the same text and format as the props above, or the byte count and the fault
   * would describe something else.
   */
  check: ReturnType<typeof checkPayload>;
  /**
   * Makes the editor read-only and switches off the buttons for formatting and for choosing the
   * format.
   */
  disabled: boolean;
  /** The keyboard begins here. */
  isFirst: boolean;
}

/** Where an annotation's content is written, with what is to be said of it. */
export function ContentField({ text, format, onChange, check, disabled, isFirst }: Props) {
  // A fault is shown only once there is text. An empty field gets the plain byte hint and is not
  // marked invalid, so a new annotation does not begin with an error.
  const { bytes, fault, canFormat } = check;
  // Ties the hints to the editor through aria-describedby, so that a screen reader reads them with
  // the field.
  const id = useId();
  // Choosing a format leaves the text alone; only the Format button rewrites it. Highlighting ends
  // at 100,000 bytes: JSON of 99,999 bytes is coloured, one byte more is not. The placeholder is
  // as high as the editor, so nothing jumps once that has loaded.
  return (
    <div className="grid grid-cols-1 gap-1.5">
      <div className="flex min-h-compact items-center gap-2">
        <span className="mr-auto font-medium">Content</span>
        {format === 'json' && (
          <Button
            variant="ghost"
            size="sm"
            disabled={!canFormat || disabled}
            onClick={() => onChange({ text: formatAnnotationContent(text).text })}
          >
            <Braces aria-hidden />
            Format
          </Button>
        )}
        {/* biome-ignore lint/a11y/useSemanticElements: a fieldset cannot be laid out as a row of controls */}
        <div
          role="group"
          aria-label="Content format"
          className="flex gap-px rounded-md border border-line p-px text-xs"
        >
          {(['text', 'json'] as const).map((each) => (
            <button
              key={each}
              type="button"
              aria-pressed={each === format}
              disabled={disabled}
              onClick={() => onChange({ format: each })}
              className="h-6 rounded-sm px-2 text-muted hover:text-ink disabled:opacity-40 aria-pressed:bg-selected aria-pressed:text-ink"
            >
              {each}
            </button>
          ))}
        </div>
      </div>
      <Suspense fallback={<Skeleton className="h-60" />}>
        <LazyCodeEditor
          aria-label="Content"
          aria-describedby={id}
          aria-invalid={Boolean(fault && text)}
          value={text}
          onChange={(text) => onChange({ text })}
          readOnly={disabled}
          autoFocus={isFirst}
          // Colours would make it slow to write in a long one.
          language={format === 'json' && bytes < 100_000 ? 'json' : undefined}
          className="h-60 overflow-hidden rounded-md border border-line-strong"
        />
      </Suspense>
      <div id={id} className="grid gap-1">
        {fault && text ? (
          <FieldHint variant="error">{fault}</FieldHint>
        ) : (
          <FieldHint>
            {formatCount(bytes)} of {formatCount(ANNOTATION_MAX_BYTES)} bytes (UTF-8). Encode binary data as
            Base64.
          </FieldHint>
        )}
        {isLargeAnnotation(bytes) && (
          <FieldHint className="text-warning">
            Large annotation: storage is billed at S3 Standard rates and the annotation table stores the full
            text.
          </FieldHint>
        )}
      </div>
    </div>
  );
}
