import { Mime } from 'mime/lite';
import otherTypes from 'mime/types/other.js';
import standardTypes from 'mime/types/standard.js';

/** What cameras write, which no list of types has. */
const rawPhotos = {
  'image/x-canon-cr2': ['cr2'],
  'image/x-canon-cr3': ['cr3'],
  'image/x-fuji-raf': ['raf'],
  'image/x-nikon-nef': ['nef'],
  'image/x-olympus-orf': ['orf'],
  'image/x-panasonic-rw2': ['rw2'],
  'image/x-sony-arw': ['arw'],
};
const types = new Mime(standardTypes, otherTypes, rawPhotos);

/** The type of a file: as the browser knows it, or else by its name. */
export function typeOf({ name, type }: Pick<File, 'name' | 'type'>): string {
  return type.toLowerCase() || types.getType(`/${name}`) || 'application/octet-stream';
}

/** What lets the system's chooser show only files of the allowed types. */
export function acceptedBy(allowed: readonly string[]): string {
  return allowed.flatMap((type) => (type.endsWith('/') ? `${type}*` : endingsOf(type))).join(',');
}

/** For a whole type itself as well: not every system knows it by each ending. */
function endingsOf(beginning: string): string[] {
  const known = Object.entries({ ...standardTypes, ...otherTypes, ...rawPhotos });
  const endings = known.flatMap(([type, each]) => (type.startsWith(beginning) ? each : []));
  return [
    ...(/[.-]$/.test(beginning) ? [] : [beginning]),
    ...endings.map((ending) => `.${ending.replace('*', '')}`),
  ];
}
