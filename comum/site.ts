// The product's web site: the one setting from which the update feed's address, the download page and the
// sites that the desktop app may open all follow.

/** As "https://host", without a closing slash. While it is empty the app looks for no update. */
export const SITE: string = '';
