import { isShortened } from '@corvane/bridge/transfers/shownAddress.ts';
import { z } from 'zod';
import { messageOf } from '../../answers/messageOf.ts';
import { parseHeaderLines } from './parseHeaderLines.ts';
import { isHttpUrl } from './sourceUrl.ts';

/** Where a file of the web lies, and the name that it gets in the bucket. */
export const urlSourceSchema = z.object({
  url: z
    .string()
    .trim()
    .min(1, { error: 'URL is required.', abort: true })
    .refine(isHttpUrl, { error: 'Enter a valid http or https URL.', abort: true })
    .refine(
      (url) => !isShortened(url),
      'This link is shortened: "…" stands for a part of it. Paste it whole.',
    ),
  fileName: z
    .string()
    .trim()
    .min(1, 'Filename is required.')
    .refine((name) => !name.includes('/'), "Filename cannot contain '/' characters.")
    .refine((name) => name !== '.' && name !== '..', 'A file cannot be named "." or "..".'),
});

/** What the dialog asks for. The headers' lines become their map. */
export const urlUploadFormSchema = urlSourceSchema.extend({
  headersText: z.string().transform((text, { addIssue }) => {
    try {
      return parseHeaderLines(text);
    } catch (error) {
      addIssue(messageOf(error, 'Invalid headers.'));
      return z.NEVER;
    }
  }),
});
