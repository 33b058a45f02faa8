#!/usr/bin/env bash
# Puts the FFmpeg of a later Debian beside the system's own, for trying the project on the versions that users
# have, and prints the folder to put first on the PATH. `instalar-ffmpeg.sh 7` takes it from Debian 13, and 9
# from the unstable release. It is kept outside the clone, so a machine pays once: a few minutes and 0.9 GB,
# as root on Debian. Where it can't be had, the script says why and fails.
set -euo pipefail
versao=${1:-}
raiz=/var/tmp/quobrin-ffmpeg$versao

principal() {
  case $versao in
    7) debian=trixie ;;
    9) debian=sid ;;
    *) parar "Indique a versão do FFmpeg: 7 ou 9." ;;
  esac
  # Anyone may write into /var/tmp, and the programs in this folder are going to be run.
  [ ! -e "$raiz" ] || [ -n "$(find "$raiz" -maxdepth 0 -type d -user 0)" ] || parar "$raiz não é uma pasta do root."
  pronto || instalar
  "$raiz/programas/ffmpeg" -version | sed -n 1p >&2
  echo "$raiz/programas"
}

pronto() {
  [ -x "$raiz/programas/ffprobe" ]
}

instalar() {
  [ -f /etc/debian_version ] || parar "O FFmpeg $versao dos testes só se instala no Debian."
  if [ "$(id -u)" != 0 ]; then
    sudo -n true 2>/dev/null || parar "Para instalar o FFmpeg $versao dos testes: sudo $0 $versao"
    exec sudo -n bash "$0" "$versao"
  fi
  # Two clones may ask at the same time: the second waits and finds the work done.
  [ -d "$raiz" ] || mkdir "$raiz" || [ -O "$raiz" ]
  exec 9<"$raiz"
  flock 9
  if pronto; then return; fi

  echo "Instalando o FFmpeg $versao em $raiz (alguns minutos, 0,9 GB)…" >&2
  export DEBIAN_FRONTEND=noninteractive
  # The update also fails over a single dead source of the person's, which needn't matter here.
  apt-get update -qq >&2 || true
  local espelho
  espelho=$(apt-get indextargets --format '$(REPO_URI)' 'Origin: Debian' 'Label: Debian' | sed -n 1p)
  [ -n "$espelho" ] || parar "O apt desta máquina não tem uma fonte de pacotes do Debian."
  command -v debootstrap >/dev/null || apt-get install -y -qq debootstrap >/dev/null
  # debootstrap can't go on from what a broken-off run has left.
  find "$raiz" -xdev -mindepth 1 -delete
  debootstrap --variant=minbase "$debian" "$raiz" "$espelho" >/dev/null || parar "O debootstrap falhou em $raiz."
  # debootstrap leaves its lists of packages. Asking for them anew would fail on a mirror that has stood still.
  chroot "$raiz" apt-get install -y -qq --no-install-recommends ffmpeg >"$raiz/apt.log" 2>&1 ||
    parar "$(tail -n 20 "$raiz/apt.log")"
  escrever_atalhos
}

# Each program is started by its own system's loader. ffprobe comes last: where it is, all is there.
escrever_atalhos() {
  local libs programa
  libs=$(echo "$raiz"/usr/lib/*-linux-gnu)
  mkdir -p "$raiz/programas"
  for programa in ffmpeg ffprobe; do
    # The usual links to blas and lapack point outside this root, so their folders are named.
    printf '#!/bin/sh\nexec "%s" --library-path "%s" "%s" "$@"\n' "$(echo "$libs"/ld-linux-*.so.*)" \
      "$libs:$libs/pulseaudio:$libs/blas:$libs/lapack" "$raiz/usr/bin/$programa" >"$raiz/programas/$programa"
    chmod +x "$raiz/programas/$programa"
  done
}

parar() {
  echo "$1" >&2
  exit 1
}

principal
