import { readFileSync } from 'node:fs';
import path from 'node:path';
import { fileURLToPath } from 'node:url';

/** One post, course or activity of a community's text file. */
export interface Piece {
  title: string;
  /** The line under the title, split at its points. */
  facts: string[];
  body: string;
  /** The text behind a line of stars, which only buyers read. */
  protectedBody: string;
  /** Lines that begin with a dash. */
  list: string[];
  /** Lines that begin with an angle; two make it an answer to the one before. */
  comments: { isAnswer: boolean; by: string; body: string }[];
}

export interface CommunityText {
  name: string;
  description: string;
  facts: Partial<Record<string, string>>;
  posts: Piece[];
  courses: Piece[];
  activities: Piece[];
  /** What members tend to write under posts here. */
  replies: string[];
}

const folder = path.join(path.dirname(fileURLToPath(import.meta.url)), 'texts');
const read = (name: string) => readFileSync(path.join(folder, `${name}.txt`), 'utf8');
const lines = (text: string) => text.split('\n').filter((line) => line.trim());

/** The lines of a text without its heading. Tests make many worlds, so everything is read once. */
export const textLines = once((name) => lines(read(name)).slice(1));

/** `texts/reading.txt` shows what such a file may hold. */
export const readCommunityText = once((key) => parse(read(key)));

function once<Made>(make: (name: string) => Made): (name: string) => Made {
  const known = new Map<string, Made>();
  return (name) => {
    const made = known.get(name) ?? make(name);
    known.set(name, made);
    return made;
  };
}

function parse(text: string): CommunityText {
  const [head = '', ...sections] = text.split(/^## /m);
  const [name = '', description = '', ...facts] = lines(head);
  const section = (title: string) => sections.find((one) => one.startsWith(`${title}\n`)) ?? '';
  const pieces = (title: string) => section(title).split(/^### /m).slice(1).map(readPiece);
  return {
    name: name.slice(2),
    description,
    facts: Object.fromEntries(facts.map((line) => line.slice(2).split('：', 2))) as CommunityText['facts'],
    posts: [...pieces('图文'), ...lines(section('短图文')).slice(1).map(readShortPost)],
    courses: pieces('课程'),
    activities: pieces('活动'),
    replies: lines(section('回应')).slice(1),
  };
}

/** A short post has its author, title and text in one line. */
function readShortPost(line: string): Piece {
  const [author = '', title = '', body = ''] = line.split('｜');
  return { title, facts: [author], body, protectedBody: '', list: [], comments: [] };
}

function readPiece(text: string): Piece {
  const [title = '', facts = '', ...rest] = text.split('\n');
  const isQuote = (line: string) => line.startsWith('>');
  const isItem = (line: string) => line.startsWith('- ');
  const prose = rest.filter((line) => !isQuote(line) && !isItem(line)).join('\n');
  const [body = '', protectedBody = ''] = prose.split(/^\*\*\*$/m);
  return {
    title,
    facts: facts.split(' · '),
    body: body.trim(),
    protectedBody: protectedBody.trim(),
    list: rest.filter(isItem).map((line) => line.slice(2)),
    comments: rest.filter(isQuote).map((line) => {
      const [by = '', ...words] = line.replace(/^>+ /, '').split('：');
      return { isAnswer: line.startsWith('>>'), by, body: words.join('：') };
    }),
  };
}
