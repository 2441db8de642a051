/** A list that was typed with blanks, commas or line breaks between its entries. */
export function splitList(text: string): string[] {
  return text.split(/[\s,]+/).filter(Boolean);
}
