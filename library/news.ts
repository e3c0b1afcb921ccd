/*
 * Serves the alerts that concern the asking app, and a small form whose addresses are appended to
 * a text file. The alerts come from readNews on every request, so an edited list shows without a
 * restart.
 */
import { join } from 'node:path';
import type { FastifyInstance } from 'fastify';
import { appendLine } from './append-line';
import { readNews } from './news-file';

/** News for the apps, and the form of the mailing list, whose addresses go into "subscribers.txt". */
export function serveNews(app: FastifyInstance, data: string): void {
  app.get<{ Querystring: Record<string, string | undefined> }>('/ext/alerts', async ({ query }, reply) => {
    // Ids are compared as texts, so that 1 and "1" in the file both match "read=1,2".
    const read = new Set(String(query['read'] ?? '').split(','));
    // A missing list concerns everybody, but an empty one nobody.
    const concerns = (list: string[] | undefined, value = '') => !list || list.includes(value);
    const alerts = readNews(data).news.filter(
      ({ id, platforms, versions }) =>
        !read.has(String(id)) && concerns(platforms, query['platform']) && concerns(versions, query['version']),
    );
    return reply.header('cache-control', 'no-store').send(alerts);
  });

  const page = (body: string) => `<!doctype html>
<html lang="en">
<meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>Subscribe</title>
<style>
  body { margin: 24px; font: 16px/1.5 system-ui, sans-serif; color: #23282c; text-align: center }
  input, button { box-sizing: border-box; width: 100%; height: 44px; margin-top: 10px; border-radius: 10px; font: inherit }
  input { padding: 0 14px; border: 1px solid #ccc }
  button { border: 0; background: #1f5a6d; color: #fff; font-weight: 600 }
</style>
${body}`;
  app.get('/lists/', async (_request, reply) =>
    reply
      .type('text/html')
      .send(
        page(
          '<form method="post"><input type="email" name="email" required placeholder="Email" aria-label="Email"><button>Subscribe</button></form>',
        ),
      ),
  );
  app.post('/lists/', async ({ body }, reply) => {
    // A body that wasn't parsed into URLSearchParams counts as no address and gets the 400 below.
    const email = (body instanceof URLSearchParams && body.get('email')) || '';
    // Exactly one "@" and no white space, so an address can't bring a line break into the file.
    if (!/^[^\s@]+@[^\s@]+$/.test(email) || email.length > 200) return reply.code(400).send('An email address, please');
    // Awaited before the thanks, so that a failed write isn't answered with them.
    await appendLine(join(data, 'subscribers.txt'), email);
    return reply.type('text/html').send(page('<p>Thank you.</p>'));
  });
}
