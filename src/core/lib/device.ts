type IosNavigator = Navigator & { standalone?: boolean };

/** An iPad may call itself a Mac; only its touch points tell. */
function isIosDevice(device: Navigator = navigator): boolean {
  const agent = device.userAgent.toLowerCase();
  return /iphone|ipad|ipod/.test(agent) || (agent.includes('mac') && device.maxTouchPoints > 1);
}

export const isHomeScreenInstall = (): boolean =>
  matchMedia('(display-mode: standalone)').matches || (navigator as IosNavigator).standalone === true;

export const isIosStandalone = (): boolean => isIosDevice() && isHomeScreenInstall();

/** Safari itself: the other browsers of the device cannot add to the home screen in the same way. */
export function isIosSafari(): boolean {
  const agent = navigator.userAgent.toLowerCase();
  return isIosDevice() && agent.includes('safari') && !/chrome|crios|crmo|fxios|edgios/.test(agent);
}
