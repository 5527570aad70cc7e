/** Creates the players and starts loading their files, so that the first sound comes at once. */
export function warmupSounds(): void {}

export function playNotificationSound(): void {}

export function playMessageSound(): void {}

export function playToggleOnSound(): void {}

export function playToggleOffSound(): void {}
