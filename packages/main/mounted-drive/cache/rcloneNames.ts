/** Forbidden characters, as Windows has them in names: that much higher. */
const fullWidthOffset = 0xfee0;
const fullWidth = new Set('＂＊：＜＞？＼｜／');
const quote = '‛';

/** A name in rclone's cache, as rclone means it. On Windows it stores others in the place of what is forbidden there. */
export function decodeRcloneCacheName(name: string, platform: NodeJS.Platform = process.platform): string {
  if (platform !== 'win32') return name;
  if (name === '．' || name === '．．') return name.replaceAll('．', '.');
  const characters = [...name];
  let ending = '';
  const last = characters.at(-1);
  if (last === '␠' || last === '．') {
    characters.pop();
    ending = last === '␠' ? ' ' : '.';
    if (characters.at(-1) === quote) {
      characters.pop();
      ending = last;
    }
  }
  let decoded = '';
  let isQuoted = false;
  for (const character of characters) {
    const code = character.codePointAt(0)!;
    const isControl = code > 0x2400 && code <= 0x241f;
    const isSpecial = fullWidth.has(character) || isControl || character === quote;
    if (isQuoted) {
      decoded += isSpecial ? character : quote + character;
      isQuoted = false;
    } else if (character === quote) isQuoted = true;
    else if (fullWidth.has(character)) decoded += String.fromCodePoint(code - fullWidthOffset);
    else decoded += isControl ? String.fromCodePoint(code - 0x2400) : character;
  }
  return decoded + (isQuoted ? quote : '') + ending;
}
