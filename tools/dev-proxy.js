const target = process.env.FLEET_URL;

/** Tells a page or file of the app, which the development server has, from a service of the fleet. */
const isOwn = ({ method, url }) =>
  /^(GET|HEAD)$/.test(method) && !/^\/(bank|DriverDashboard|files|map)\b/.test(url);

/**
 * The demo build finds every service on its own address, so the development server hands those requests on, and
 * tells the fleet which address that is.
 */
export default {
  '/ws/': { target, ws: true, xfwd: true },
  '/': { target, xfwd: true, bypass: (request) => (isOwn(request) ? request.url : undefined) },
};
