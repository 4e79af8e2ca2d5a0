/*
 * Serves the bundled legal documents as complete HTML pages on the production web origin. The one
 * handler looks up the code from the path in the app's own legal bundle, answers NOT_FOUND when no
 * document has it, and passes the rest to pageOf, which joins the document with the version, dates
 * and operator that the whole bundle shares. No state is kept, so a page depends on nothing but
 * the bundle and the code.
 */
import {
  getLegalDocument,
  LEGAL_BUNDLE,
  LEGAL_DOCUMENTS,
  type LegalDocument,
} from '../../src/auth/legal/legalBundle';
import { PRODUCTION_WEB_ORIGIN } from '../../src/core/settings';
import { found } from '../answers';
import { htmlPage, openRoutes, under } from '../route';

/** On the web origin: the legal documents, which the app opens in the phone's browser. */
export const legalRoutes = under(
  PRODUCTION_WEB_ORIGIN,
  openRoutes({
    'GET /legal/{code}': ({ params }) =>
      htmlPage(pageOf(found(getLegalDocument(params.code), 'NOT_FOUND', '没有这份文件'))),
  }),
);

const STYLE = `
  :root { color-scheme: light dark; --text: #172127; --quiet: #626f78; --accent: #80611c; --line: #e4e8eb }
  @media (prefers-color-scheme: dark) {
    :root { --text: #f1f4f6; --quiet: #a0abb3; --accent: #ddc080; --line: #303940 }
    body { background: #0f1214 }
  }
  body { max-width: 680px; margin: 0 auto; padding: 32px 20px 64px; color: var(--text);
    font: 16px/1.8 Roboto, system-ui, sans-serif }
  h1 { font-size: 26px; line-height: 1.4 }
  h2 { margin: 40px 0 8px; font-size: 18px }
  small, header p { color: var(--quiet); font-size: 13px }
  strong { color: var(--accent); font-size: 13px }
  nav { margin-top: 56px; padding-top: 24px; border-top: 1px solid var(--line) }
  a { color: var(--accent); text-decoration: none }
  nav a { display: block; padding: 6px 0 }`;

function pageOf({ code, title, summary, sections }: LegalDocument): string {
  const { version, status, publishedAt, effectiveAt, operatorName, contactEmail } = LEGAL_BUNDLE;
  // Sections are numbered by their place, counting from 1, so reordering them in the bundle
  // renumbers the headings here.
  const text = sections.map(
    ({ heading, majorInterest, paragraphs }, index) =>
      `<h2>${index + 1}. ${heading}</h2>
      ${majorInterest ? '<strong>重大利害关系条款</strong>' : ''}
      ${paragraphs.map((paragraph) => `<p>${paragraph}</p>`).join('')}`,
  );
  // Leaves out the document being read, so the list at the foot holds just the others.
  const others = LEGAL_DOCUMENTS.filter((document) => document.code !== code).map(
    (document) => `<a href="/legal/${document.code}">${document.title}</a>`,
  );
  // The header links to the codes terms and privacy by fixed paths, so a bundle without either
  // code would turn that link into NOT_FOUND.
  return `<!doctype html>
<html lang="zh-CN">
  <meta charset="utf-8">
  <meta name="viewport" content="width=device-width">
  <title>${title}</title>
  <link rel="stylesheet" href="/sandbox/font/index.css">
  <style>${STYLE}</style>
  <header>
    <a href="/legal/terms">用户服务协议</a> · <a href="/legal/privacy">隐私政策</a>
    <h1>${title}</h1>
    <p>${summary}</p>
    <p>版本 ${version}（${status}） · ${publishedAt} 发布 · ${effectiveAt} 计划生效<br>${operatorName} · ${contactEmail}</p>
  </header>
  ${text.join('')}
  <nav><small>其他协议与规则</small>${others.join('')}</nav>
</html>`;
}
