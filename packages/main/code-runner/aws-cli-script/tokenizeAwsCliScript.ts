const MAX_COMMANDS = 100;

/**
 * Splits a script into commands, one a line, and these into their words. Quotes, escapes and continued lines are known,
 * and on Windows a backslash belongs to a path. A word's first "~" is the home folder unless it is quoted. What only a
 * shell understands is refused.
 */
export function tokenizeAwsCliScript(script: string, windows: boolean, home: string): string[][] {
  const commands: string[][] = [];
  let command: string[] = [];
  /** Not started is something else than empty: "" is a word. */
  let token: string | undefined;
  let quote: "'" | '"' | undefined;
  let at = 0;

  const add = (text: string) => {
    token = (token ?? '') + text;
  };
  const finishToken = () => {
    if (token !== undefined) command.push(token);
    token = undefined;
  };
  const finishCommand = () => {
    finishToken();
    if (command.length) commands.push(command);
    if (commands.length > MAX_COMMANDS)
      throw new Error(`A maximum of ${MAX_COMMANDS} AWS CLI commands may be run at once.`);
    command = [];
  };
  const readWindowsBackslash = () => {
    const nextLine = quote || token !== undefined ? undefined : continuationEnd(script, at + 1);
    const { text, end } = readWindowsBackslashes(script, at);
    if (nextLine === undefined) add(text);
    at = nextLine ?? end;
  };
  const readEscape = () => {
    if (at + 1 === script.length) throw new Error('The command ends with an incomplete escape sequence.');
    const lineBreak = lineBreakLength(script, at + 1);
    if (!lineBreak) add(script[at + 1]!);
    at += 1 + (lineBreak || 1);
  };

  while (at < script.length) {
    const character = script[at]!;
    if (character === '\\' && quote !== "'") {
      if (windows) readWindowsBackslash();
      else readEscape();
      continue;
    }
    const lineBreak = lineBreakLength(script, at);
    if (quote) {
      if (character === quote) quote = undefined;
      else add(character);
    } else if (character === "'" || character === '"') {
      quote = character;
      add('');
    } else if (lineBreak) {
      finishCommand();
    } else if (/\s/.test(character)) {
      finishToken();
    } else if (token === undefined && homeFolder.test(script.slice(at, at + 2))) {
      add(home);
    } else {
      refuseShellOperator(script, at);
      add(character);
    }
    at += quote ? 1 : lineBreak || 1;
  }
  if (quote) {
    const kind = quote === '"' ? 'double' : 'single';
    throw new Error(`The command contains an unterminated ${kind}-quoted value.`);
  }
  finishCommand();
  return commands;
}

const homeFolder = /^~(?:[\\/\s]|$)/;

function refuseShellOperator(script: string, at: number): void {
  const operator = script.startsWith('$(', at) ? '$(...)' : script[at]!;
  if (operator === '$(...)' || ';|&<>`'.includes(operator))
    throw new Error(`Shell operator "${operator}" is not supported. Enter AWS CLI commands only.`);
}

/** 0 where no line ends. */
function lineBreakLength(script: string, at: number): number {
  if (script.startsWith('\r\n', at)) return 2;
  return script[at] === '\n' || script[at] === '\r' ? 1 : 0;
}

/** Where the next line begins, if nothing but spaces and tabs is left of this one. */
function continuationEnd(script: string, from: number): number | undefined {
  let at = from;
  while (script[at] === ' ' || script[at] === '\t') at++;
  const lineBreak = lineBreakLength(script, at);
  return lineBreak ? at + lineBreak : undefined;
}

/** Windows programs take backslashes as they are, unless a double quote follows: then each pair of them is one. */
function readWindowsBackslashes(script: string, from: number): { text: string; end: number } {
  let end = from;
  while (script[end] === '\\') end++;
  const count = end - from;
  if (script[end] !== '"') return { text: script.slice(from, end), end };
  const half = '\\'.repeat(count / 2);
  return count % 2 ? { text: `${half}"`, end: end + 1 } : { text: half, end };
}
