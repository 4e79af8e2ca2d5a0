// Stands for the video service's web player: the few calls that the private player's page makes, on a <video>.
{
  const videos = new URL('sandbox-videos', document.currentScript.src).href;

  window.Aliplayer = class {
    video = document.createElement('video');

    constructor({ id, vid, playauth }) {
      this.video.playsInline = true;
      this.video.src = `${videos}/${vid}?playAuth=${encodeURIComponent(playauth)}`;
      document.getElementById(id).append(this.video);
    }

    on(name, listener) {
      this.video.addEventListener(name === 'ready' ? 'loadeddata' : name, listener);
    }

    play = () => this.video.play();
    pause = () => this.video.pause();
    seek = (seconds) => (this.video.currentTime = seconds);
    setSpeed = (rate) => (this.video.playbackRate = rate);
    getCurrentTime = () => this.video.currentTime;
    getDuration = () => this.video.duration;

    dispose() {
      this.video.removeAttribute('src');
      this.video.load();
      this.video.remove();
    }
  };
}
