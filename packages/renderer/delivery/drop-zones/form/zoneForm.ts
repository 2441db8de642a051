/*
 * Holds the state of the form for a new zone and turns it into the request that creates one.
 * emptyZoneForm gives the starting values, fields are edited as plain text or choices, and
 * zoneOfForm trims and converts them at the end. Optional settings are left out of the result
 * unless they differ from their defaults.
 */
import type { DropZone, DropZoneDisplay, NewDropZone } from '@corvane/bridge/delivery/dropZones.ts';

/** What is typed and chosen for a new zone. */
export interface ZoneForm extends DropZoneDisplay {
  name: string;
  prefix: string;
  /**
   * A key of dropZoneExpiryChoices, so text here and a number only in the result.
   */
  expiresInSeconds: string;
  megabytes: number;
  /**
   * Blank means no limit, which is sent as null.
   */
  maxFiles: string;
  fileTypes: keyof typeof dropZoneFileTypePresets;
  customTypes: string;
  note: string;
  template: DropZone['template'];
  displayName: string;
}

/** By seconds. */
export const dropZoneExpiryChoices: Record<string, string> = {
  3600: '1 hour',
  86400: '1 day',
  259200: '3 days',
  604800: '7 days',
};

/**
 * Entries that end in "/" or "." are beginnings of types, not whole ones: 'image/' covers
 * image/png.
 */
export const dropZoneFileTypePresets = {
  Any: [],
  Images: ['image/'],
  Documents: ['application/pdf', 'application/msword', 'application/vnd.'],
  Video: ['video/'],
  Archives: ['application/zip', 'application/x-tar', 'application/gzip'],
  Custom: [],
} as const satisfies Record<string, readonly string[]>;

/** What the form begins with in a folder. */
export function emptyZoneForm(folder: string): ZoneForm {
  return {
    name: '',
    prefix: folder || 'incoming/',
    expiresInSeconds: '86400',
    megabytes: 100,
    maxFiles: '',
    fileTypes: 'Any',
    customTypes: '',
    note: '',
    template: 'minimal',
    displayName: '',
    showLimits: true,
    showTypes: true,
    showExpiry: true,
  };
}

/** The zone that the form describes. Fails where its number of files is none. */
export function zoneOfForm(form: ZoneForm, bucket: Pick<NewDropZone, 'bucketName' | 'region'>): NewDropZone {
  // parseInt keeps the leading digits only, so '2.5' gives 2.
  const maxFiles = form.maxFiles.trim() ? Number.parseInt(form.maxFiles, 10) : null;
  // Written as a negated comparison so that NaN is refused too; `maxFiles <= 0` would let it
  // through.
  if (maxFiles !== null && !(maxFiles > 0)) throw new Error('Max files must be a positive integer.');
  const { showLimits, showTypes, showExpiry, template, fileTypes } = form;
  const custom = form.customTypes.split(',').map((type) => type.trim());
  const [note, displayName] = [form.note.trim(), form.displayName.trim()];
  // Spreading an empty text adds no field, so a blank note or display name is absent rather than
  // ''.
  return {
    ...bucket,
    name: form.name.trim(),
    prefix: form.prefix.trim(),
    expiresInSeconds: Number(form.expiresInSeconds),
    maxSizeBytes: form.megabytes * 2 ** 20,
    allowedContentTypes:
      fileTypes === 'Custom' ? custom.filter((type) => type) : [...dropZoneFileTypePresets[fileTypes]],
    maxFiles,
    template,
    ...(note && { note }),
    ...(displayName && { displayName }),
    ...(!(showLimits && showTypes && showExpiry) && {
      displayOptions: { showLimits, showTypes, showExpiry },
    }),
  };
}
