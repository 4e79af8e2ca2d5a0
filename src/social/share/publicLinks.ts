import { parseUrl } from '../../core/url';

const hasLogin = ({ username, password }: URL) => username !== '' || password !== '';

/** The link as a complete https address, or null. */
export function publicSocialUrl(link: string | null | undefined, base: string): string | null {
  const url = link ? parseUrl(link, base) : null;
  return url?.protocol === 'https:' && !hasLogin(url) ? url.href : null;
}

/** The same for a page of the base's own site that its path alone names. */
export function socialShareUrl(link: string | null | undefined, base: string): string | null {
  const href = publicSocialUrl(link, base);
  const url = href === null ? null : parseUrl(href);
  return url && !url.search && !url.hash && url.origin === parseUrl(base)?.origin ? href : null;
}

/** The public page of a post, an activity or a course on the web origin; null for any other link. */
export function resolvePlazaShareUrl(link: unknown, webOrigin: string | null | undefined): string | null {
  if (!webOrigin || typeof link !== 'string' || !link || /[\0-\x20\x7f\\]/.test(link)) return null;
  const site = parseUrl(webOrigin);
  if (site?.protocol !== 'https:' || hasLogin(site) || site.port || site.search || site.hash) return null;
  if (link.startsWith('//')) return null;
  const url = parseUrl(link, `${site.origin}/`);
  if (url?.origin !== site.origin || hasLogin(url) || url.search || url.hash) return null;
  return /^\/(posts|activities|courses)\/[^/]+\/?$/.test(url.pathname) ? url.href : null;
}
