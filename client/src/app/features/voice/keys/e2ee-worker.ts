// Encrypts and decrypts the sound of a call, apart from the page.
import 'livekit-client/e2ee-worker';
