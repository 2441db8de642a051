/** What the studio writes, by bucket folder and name. */
export const documents: Record<string, string> = {
  'Read me first.txt': `Nordlicht Studio, shared documents

Contracts   one file for each customer
Invoices    by year
Team        addresses and holidays

Ask Zoë before you delete anything.
`,
  'Contracts/Müller & Söhne.md': `# Photographs for the annual report

**Customer:** Müller & Söhne GmbH, Freiburg
**Delivery:** 14 April 2026

1. Twenty portraits in the workshop
2. The new hall from outside, at dusk
3. All pictures as PNG and in print quality

> The customer may use the pictures in print and online, without a limit of time.
`,
  'Contracts/Café Zwölf.md': `# Menu and window pictures

| What | Pictures | Price |
| --- | ---: | ---: |
| Cakes | 12 | 480 € |
| Window | 2 | 150 € |
`,
  'Ideas 💡/Autumn campaign.md': `# Autumn campaign

- [x] Ask three customers for a quotation
- [ ] Postcards with the northern lights
- [ ] A walk with cameras through the Black Forest
`,
  'Team/Contacts.json': `${JSON.stringify(
    [
      {
        name: 'Zoë Lindgren',
        role: 'Photographer',
        phone: '+49 761 555 0101',
        languages: ['sv', 'de', 'en'],
      },
      { name: 'Jürgen Vogt', role: 'Office', phone: '+49 761 555 0102', languages: ['de'] },
      { name: 'Amara Okafor', role: 'Retouching', phone: '+49 761 555 0103', languages: ['en', 'de'] },
    ],
    null,
    2,
  )}\n`,
  'Team/Holidays Jürgen + Zoë.csv': `name,from,to
Jürgen,2026-07-20,2026-08-07
Zoë,2026-08-10,2026-08-28
`,
  'Invoices/2026/Invoice 1001.html': invoice(1001, 'Müller & Söhne GmbH', 1850),
  'Invoices/2026/Invoice 1002.html': invoice(1002, 'Café Zwölf', 630),
  'Invoices/2026/Invoice 1003.html': invoice(1003, 'Gärtnerei 50% Grün', 295),
};

/** A file that was changed twice: each version in turn. */
export const priceLists = [
  ['Portrait,90', 'Wedding,1400'],
  ['Portrait,95', 'Wedding,1400', 'Product,45'],
  ['Portrait,110', 'Wedding,1650', 'Product,45', 'Drone,220'],
].map((lines) => `service,euro\n${lines.join('\n')}\n`);

/**
 * The link to the stylesheet that page writes starts with a slash, so it meets the key
 * 'assets/style.css' only where the site is served from its root.
 */
export const website: Record<string, string> = {
  'index.html': page(
    'Nordlicht Studio',
    '<img src="assets/logo.png" alt=""><p>Photographs from the north and the Black Forest.</p>',
  ),
  'prices.html': page('Prices', '<p>Portraits from 110 €, weddings from 1,650 €.</p>'),
  'assets/style.css':
    'body { max-width: 40rem; margin: 3rem auto; font-family: Georgia, serif; color: #14323a }\n',
  'data/opening-hours.json': '{ "mon": null, "tue-fri": "9–18", "sat": "10–14", "sun": null }\n',
  'robots.txt': 'User-agent: *\nAllow: /\n',
};

/** The web server's log of one day. */
export function accessLog(day: string): string {
  // The last path is the one that the log answers with 404; the others get 200.
  const paths = ['/', '/prices.html', '/assets/logo.png', '/assets/style.css', '/wp-login.php'];
  // The day is the only source of variety, so the same day gives the same log. '2026-04-14'
  // becomes 20260414. A day in another form, such as '2026/04/14', becomes NaN and gives an empty
  // log.
  const seed = Number(day.replaceAll('-', ''));
  // Between 40 and 89 lines: 20260414 % 50 is 14, which makes 54.
  return Array.from({ length: 40 + (seed % 50) }, (_, line) => {
    const chance = (seed * 31 + line * 7919) % 9973;
    const path = paths[chance % paths.length]!;
    // Lines lie 15 minutes apart and are moved by less than 100 seconds, so they stay in order.
    // Even the 89th begins at 22:00 UTC, still on the same day.
    const time = new Date(Date.parse(day) + line * 900_000 + chance * 10).toISOString();
    return `${time} 203.0.113.${chance % 250} "GET ${path}" ${path === '/wp-login.php' ? 404 : 200} ${300 + chance}\n`;
  }).join('');
}

/**
 * Has to stay a function declaration, as does page: documents calls it further up while the module
 * loads, where a const would not be ready yet. The amount must be in whole euros, since the cents
 * are fixed text: 1850 becomes "1850,00 €".
 */
function invoice(number: number, customer: string, euro: number): string {
  // A text pattern replaces the first match only, so a customer's name may hold one "&" at most.
  const name = customer.replace('&', '&amp;');
  return page(`Invoice ${number}`, `<p>${name}</p><p>Photographs: <strong>${euro},00 €</strong></p>`);
}

/**
 * Puts title and body in as they are, so callers escape what HTML would misread.
 */
function page(title: string, body: string): string {
  return `<!doctype html>
<html lang="en">
  <head><meta charset="utf-8"><title>${title}</title><link rel="stylesheet" href="/assets/style.css"></head>
  <body><h1>${title}</h1>${body}</body>
</html>
`;
}
