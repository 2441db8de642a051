import { ANNOTATION_MAX_BYTES, type AnnotationEntry } from '@corvane/bridge/bucket-settings/annotations.ts';
import { withPlainLineEnds } from '../../text/lineEnds.ts';
import { codePointUtf8Bytes, validateAnnotationContent } from './annotationFaults.ts';
import {
  type AnnotationFormat,
  formatAnnotationContent,
  validateAnnotationJson,
} from './annotationFormat.ts';

/** An annotation as it was read. */
export interface ReadAnnotation {
  entry: AnnotationEntry;
  payload: string;
}

/** An annotation as the user writes it. */
export interface AnnotationDraft {
  name: string;
  /** With the line ends of the editor. */
  text: string;
  format: AnnotationFormat;
  /** What it takes the place of; nothing for a new one. */
  replaced: AnnotationEntry | undefined;
}

/** What the user begins with. */
export function draftOf(edited: ReadAnnotation | undefined): AnnotationDraft {
  if (!edited) return { name: '', text: '', format: 'text', replaced: undefined };
  const { entry, payload } = edited;
  const { format } = formatAnnotationContent(payload);
  return { name: entry.name, text: withPlainLineEnds(payload), format, replaced: entry };
}

/** What the dialog says of a content. */
export function checkPayload(payload: string, format: AnnotationFormat) {
  const jsonFault = validateAnnotationJson(payload, format);
  return {
    bytes: codePointUtf8Bytes(payload),
    fault: validateAnnotationContent(payload) ?? jsonFault,
    canFormat: format === 'json' && !jsonFault,
  };
}

/** From here on the costs are worth a word. */
const ANNOTATION_LARGE_BYTES = 262_144;

export function isLargeAnnotation(bytes: number): boolean {
  return bytes > ANNOTATION_LARGE_BYTES && bytes <= ANNOTATION_MAX_BYTES;
}
