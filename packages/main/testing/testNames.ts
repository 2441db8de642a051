/** For tests: names that careless programs take for others. */
export const oddNames = [
  ' begins with a blank',
  'ends with a blank ',
  ' ',
  '/begins with a slash',
  'two//slashes',
  '//',
  'plus+%2B%',
  `"quotes" & 'signs' <b>`,
  'fox 🦊',
  '1,024 bytes '.padEnd(518, 'é'),
  '?versionId=1&a=b#c',
  '&amp;&#10;',
  'a/../b',
  './a/./b/..',
  'tab\tand line\nbreaks\r\n',
  '\r',
  'not for XML \x01\x1b\uffff',
  'é',
  'e\u0301',
  '007',
  '__proto__',
];

/** What a careless program takes for some of these. */
export const lookalikes = oddNames
  .flatMap((name) => [name.trim(), name.replace(/^\//, ''), name.replaceAll('//', '/'), name.normalize()])
  .concat('b', 'a/b', 'tab\tand line\nbreaks\n', '\n', 'plus +%', 'plus ++%', '&\n', '7')
  .filter((name, index, all) => name && !oddNames.includes(name) && all.indexOf(name) === index);
