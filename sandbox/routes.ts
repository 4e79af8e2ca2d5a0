import { PRODUCTION_API_BASE, PRODUCTION_WEB_ORIGIN } from '../src/core/settings';
import type { Route } from './route';
import { accountRoutes } from './routes/account';
import { activityRoutes } from './routes/activities';
import { authRoutes } from './routes/auth';
import { authorRoutes } from './routes/authors';
import { cashierRoutes } from './routes/cashier';
import { communityRoutes } from './routes/communities';
import { courseRoutes } from './routes/courses';
import { diamondRoutes } from './routes/diamonds';
import { fontRoutes } from './routes/font';
import { homeRoutes } from './routes/home';
import { legalRoutes } from './routes/legal';
import { membershipRoutes } from './routes/membership';
import { orderRoutes } from './routes/orders';
import { paidPostRoutes } from './routes/paidPosts';
import { paymentRoutes } from './routes/payments';
import { pictureRoutes } from './routes/pictures';
import { plazaRoutes } from './routes/plaza';
import { postRoutes } from './routes/posts';
import { pushDeviceRoutes } from './routes/pushDevices';
import { safetyRoutes } from './routes/safety';
import { searchRoutes } from './routes/search';
import { captchaRoutes, verificationRoutes } from './routes/verification';

export interface Host {
  /** Every address that begins with it belongs to this host; the first that fits counts. */
  base: string;
  routes: Route[];
}

/** All that the sandbox answers, by host. A new area adds its table here. */
export const hosts = {
  api: {
    base: PRODUCTION_API_BASE,
    routes: [
      ...accountRoutes,
      ...pushDeviceRoutes,
      ...authRoutes,
      ...verificationRoutes,
      ...plazaRoutes,
      ...searchRoutes,
      ...authorRoutes,
      ...communityRoutes,
      ...membershipRoutes,
      ...postRoutes,
      ...courseRoutes,
      ...activityRoutes,
      ...safetyRoutes,
      ...diamondRoutes,
      ...orderRoutes,
      ...paymentRoutes,
      ...paidPostRoutes,
    ],
  },
  /** The sandbox's own pages and controls. No client request, so they aren't logged. */
  sandbox: {
    base: `${PRODUCTION_WEB_ORIGIN}/sandbox`,
    routes: [...fontRoutes, ...pictureRoutes, ...cashierRoutes, ...homeRoutes],
  },
  web: { base: PRODUCTION_WEB_ORIGIN, routes: [...captchaRoutes, ...legalRoutes] },
} satisfies Record<string, Host>;
