// Only types whose usual program shows or edits them, and runs nothing that stands in them.

const texts =
  '.txt .text .md .markdown .rst .adoc .json .jsonl .ndjson .yaml .yml .toml .ini .cfg .conf .csv .tsv .log .xml .html .htm .css .scss .less .sql .graphql .proto .diff .patch .srt .vtt .tex .bib';
const sources =
  '.ts .tsx .go .rs .java .c .cc .cpp .cxx .h .hpp .cs .swift .kt .kts .scala .php .tf .hcl .vue .svelte';
const images = '.png .jpg .jpeg .gif .bmp .webp .tif .tiff .heic .heif .avif .ico .svg';
const media =
  '.mp3 .wav .flac .aac .m4a .ogg .oga .opus .aif .aiff .mp4 .m4v .mov .avi .mkv .webm .wmv .mpg .mpeg .3gp';
/** Types whose programs open what comes from the internet in a protected mode. */
const documents = '.docx .xlsx .pptx .odt .ods .odp .rtf .pdf';

const allowed = new Set([texts, sources, images, media, documents].join(' ').split(' '));
const marked = new Set(documents.split(' '));

/** The extension of an object or a file with its dot, in lower case; empty when there is none. */
export function editFileExtension(name: string): string {
  const last = name.split(/[/\\]/).findLast(Boolean) ?? '';
  // Windows leaves out dots and blanks at the end when it makes the file.
  const trimmed = last.replace(/[. ]+$/, '').toLowerCase();
  const dot = trimmed.lastIndexOf('.');
  return dot > 0 ? trimmed.slice(dot) : '';
}

export const isEditableExtension = (name: string) => allowed.has(editFileExtension(name));

/** Whether Windows is to mark the file as one from the internet. */
export const needsMarkOfTheWeb = (name: string) => marked.has(editFileExtension(name));

/** Names what cannot be opened: "Files without an extension" or ".exe files". */
export function describeFileType(name: string): string {
  const extension = editFileExtension(name);
  return extension ? `${extension} files` : 'Files without an extension';
}

/** Why an object cannot be opened in the program that the system has for it; nothing when it can. */
export function executableEditRefusal(name: string): string | undefined {
  if (isEditableExtension(name)) return undefined;
  return `${describeFileType(name)} can't be edited in place: only documents, text, code, images, PDFs and media open in a local app, because other types can run code when opened. Download the file instead and open it in an editor of your choice.`;
}

/** In bytes. */
export const EDIT_IN_PLACE_MAX_BYTES = 1024 ** 3;
